// Whatever the recogniser has thought on the way, the text is that of what it has heard in the end.

#include <random>

#include <gtest/gtest.h>

#include "audio/speech/words/word_road.h"
#include "audio/speech/writer_vr.h"
#include "support/random_runs.h"
#include "support/scripted_recognizer.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr std::int32_t kNine = 9 * 60 * 60 * 1000;

/// A voice writer's words on their way from the recogniser to the transcript.
struct DictatedDay {
  DictatedDay() {
    road.host.make_writer = [this] {
      return std::make_unique<CWriterVR>(ReadWriterOptions(road.user, WriterMode::kRealtime));
    };
    const struct {
      const char* said;
      const char* text;
    } entries[] = {
        {"period", "{.}"},
        {"comma", "{,}"},
        {"question line", "{Q}"},
        {"answer line", "{A}"},
        {"next paragraph", "{N}"},
        {"scratch that", "{DELETE}"},
        {"new york", "New York"},
        {"new york city", "NYC"},
        {"red car", "Redcar"},
        {"mister smith", "Smith"},
        {"the court", "{S:THE COURT}"},
    };
    for (const auto& each : entries) {
      DixEntry entry;
      entry.key = EncodeStenoText(kTextLayout, each.said);
      entry.SetLayout(kTextLayout);
      entry.text = each.text;
      road.dictionary().StoreEntry(entry);
    }
    road.Begin();
    words.OnFinalResult(Spoken("good morning ladies and gentlemen we are on the record", kNine));
  }
  ~DictatedDay() { road.End(); }

  Road road;
  WordRoad words{[this](std::int32_t time, std::string_view text) {
    const std::string keys = StenoTextToKeys(text, kTextLayout);
    for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
      road.host.writer->AddStroke(KeysAt(keys, i), MsToTimeBytes(time), 0);
    }
    road.Wait(0ms);
  }};
};

std::string PickWords(std::mt19937& random, int count) {
  static const char* const kWords[] = {"i",
                                       "found",
                                       "consequently",
                                       "red",
                                       "car",
                                       "officer",
                                       "new",
                                       "york",
                                       "period",
                                       "comma",
                                       "question line",
                                       "answer line",
                                       "next paragraph",
                                       "scratch that",
                                       "that",
                                       "scratch",
                                       "line",
                                       "city",
                                       "two",
                                       "million",
                                       "ten",
                                       "twenty",
                                       "the",
                                       "the court",
                                       "mister smith",
                                       "next",
                                       "scratch that",
                                       "misunderstood"};
  std::string words;
  for (; count > 0; --count) words += std::string(kWords[random() % std::size(kWords)]) + ' ';
  return words;
}

TEST(DictatedText, IsThatOfTheFinalWords) {
  for (const unsigned seed : RandomSeeds(60)) {
    std::mt19937 random(seed);
    DictatedDay guessed, in_the_end;
    std::string log;
    for (int sentences = 1 + random() % 4; sentences > 0; --sentences) {
      const std::string said = PickWords(random, 1 + random() % 7);
      for (int guesses = random() % 4; guesses > 0; --guesses) {
        const std::size_t right = said.find(' ', random() % said.size()) + 1;
        const std::string guess = said.substr(0, right) + PickWords(random, random() % 4) + "x";
        guessed.words.OnPhraseHypothesis(Spoken(guess, kNine));
        log += guess + " | ";
      }
      log += said + "^ ";
      for (DictatedDay* const day : {&guessed, &in_the_end}) {
        day->words.OnFinalResult(Spoken(said, kNine));
        day->road.Wait(100ms);
      }
    }
    const std::string text = guessed.road.Text();
    EXPECT_EQ(text, in_the_end.road.Text()) << seed << ": " << log;
    guessed.road.Retranslate();
    guessed.road.Begin(TranslationMode::kQuickTran);
    EXPECT_EQ(guessed.road.Text(), text) << "from the notes, " << seed << ": " << log;
  }
}

}  // namespace
}  // namespace quorvex
