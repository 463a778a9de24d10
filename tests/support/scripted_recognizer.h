#pragma once

#include <functional>
#include <mutex>
#include <set>
#include <string>

#include "audio/speech/recognizer/recognizer.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

/// An utterance with a word every 300 ms, the first one at 300 ms.
inline Utterance Spoken(std::string_view words, std::int32_t time = 0) {
  Utterance utterance{time, {}};
  for (const std::string& word : SplitString(words, ' ')) {
    const int start = 300 * (1 + static_cast<int>(utterance.words.size()));
    if (!word.empty()) utterance.words.push_back({word, start, start + 300});
  }
  return utterance;
}

/// What a recogniser understands in the next utterance, whatever sound it gets.
struct SpeechScript {
  std::mutex mutex;
  bool has_model = true;
  std::function<void()> while_loading = [] {};
  Utterance so_far;
  Utterance in_the_end;
  std::set<std::string> vocabulary;

  std::unique_ptr<Recognizer> MakeRecognizer() { return std::make_unique<Scripted>(*this); }

 private:
  struct Scripted : Recognizer {
    explicit Scripted(SpeechScript& script) : script(script) {}
    Result Load(bool) override {
      script.while_loading();
      return script.has_model ? Result::Ok() : Result::Failure("No model.");
    }
    void BeginUtterance() override {}
    std::vector<HeardWord> Hear(std::span<const std::int16_t>) override {
      const std::lock_guard locked(script.mutex);
      return script.so_far.words;
    }
    Utterance EndUtterance() override {
      const std::lock_guard locked(script.mutex);
      return script.in_the_end;
    }
    bool Knows(const std::string& word) override { return script.vocabulary.contains(word); }
    bool Learn(const std::vector<std::string>& words) override {
      for (const std::string& word : words) script.vocabulary.insert(ToLowerCase(word));
      return true;
    }
    SpeechScript& script;
  };
};

}  // namespace quorvex
