#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "audio/speech/recognizer/recognizer.h"
#include "audio/speech/words/speech_word.h"

namespace quorvex {

/// Sends recognised words on while they are still being said, by the user's settings, and takes
/// back those about which the recogniser has changed its mind: a "*" for each.
class WordRoad {
 public:
  using SendText = std::function<void(std::int32_t time, std::string_view text)>;
  explicit WordRoad(SendText send) : send_(std::move(send)) {}

  void OnPhraseHypothesis(const Utterance& so_far);
  /// Returns its words and the typed ones among them, with the times that their strokes bear. Who
  /// reads captions can't be corrected: with `are_captions` a wrong word that is too far back
  /// stays, or he would get the whole sentence twice.
  std::vector<SpeechWord> OnFinalResult(const Utterance& utterance, bool are_captions = false);

  /// Lets a typed word wait for its place among the spoken ones.
  void InsertForcedEntry(std::string text, std::int32_t time);
  /// To be told that nothing more was said before this time of the day.
  void OnQuietUntil(std::int32_t time);
  /// Sends the typed words that still wait, since nothing more will be said.
  void SendForcedEntries();

 private:
  void ReadWords(const Utterance& utterance, int count);
  void AddWord(const std::string& item, std::int32_t time);
  void AddForcedEntries(std::int32_t until);
  void SendOut(bool timed);
  void SendFinalWords();
  std::pair<std::size_t, std::size_t> FindWhereToGoOn() const;
  bool SameThreeWords(int sent, int now) const;
  void Send(SpeechWord word, bool timed);
  void Withdraw();
  std::int32_t TimeOfStrokes(const SpeechWord& word) const;

  SendText send_;
  std::vector<SpeechWord> words_;       ///< of the result at hand
  std::vector<SpeechWord> sent_words_;  ///< of the result before, in the same utterance
  std::vector<SpeechWord> standing_;    ///< sent and not withdrawn; not every change is sent
  std::deque<SpeechWord> forced_entries_;
  std::size_t forced_among_words_ = 0;
  int forced_count_ = 0;
};

}  // namespace quorvex
