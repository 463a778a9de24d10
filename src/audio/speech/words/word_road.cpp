#include "audio/speech/words/word_road.h"

#include <algorithm>
#include <cstdlib>

#include "core/log.h"
#include "core/steno/spoken_signals.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

const TranslationSettings& Settings() { return GetUserSet().settings.translation; }

/// The written and the spoken form of what was recognised. "10\ten" is written 10 and goes on as it
/// was spoken; ".\period" becomes ".-period".
SpeechWord ReadForms(const std::string& item) {
  std::string written = item;
  ReplaceAll(written, "\\\\", "\\");
  const std::size_t backslash = written.find('\\');
  if (backslash == std::string::npos) return {written, item};
  if (backslash == 0) {
    written.erase(0, 1);
  } else if (backslash == 1) {
    written = written.substr(0, written.find('\\', 2));
    written[1] = '-';
  } else {
    written.resize(backslash);
    if (IsDigitChar(written[0])) return {written, item.substr(item.rfind('\\') + 1)};
  }
  return {written, written};
}

/// How many words the translator gets for this text: a spoken form may be several, and strokes
/// don't hold every sign.
int CountWordsOfStrokes(std::string_view text) {
  const std::string words = KeysToStenoText(kTextLayout, EncodeStenoText(kTextLayout, text), ' ');
  return words.empty() ? 0 : 1 + static_cast<int>(CountChar(words, ' '));
}

}  // namespace

// Results -----------------------------------------------------------------------------------------

void WordRoad::OnPhraseHypothesis(const Utterance& so_far) {
  const int count =
      static_cast<int>(so_far.words.size()) - std::max(Settings().speech_words_held_back, 0);
  if (count <= 0) return;
  ReadWords(so_far, count);
  SendOut(Settings().speech_real_times);
  sent_words_ = words_;
}

std::vector<SpeechWord> WordRoad::OnFinalResult(const Utterance& utterance, bool are_captions) {
  ReadWords(utterance, static_cast<int>(utterance.words.size()));
  const bool has_words = !utterance.words.empty();
  const std::int32_t end = has_words ? SpeechTime(utterance.time + utterance.words.back().end) : 0;
  if (has_words) AddForcedEntries(end);
  const bool rewrites_all = Settings().speech_words_rewritten > 0 && !are_captions;
  rewrites_all ? SendFinalWords() : SendOut(true);
  // Where a change was too far back to be sent, a typed word comes late rather than never.
  for (; forced_among_words_ > 0; --forced_among_words_, forced_entries_.pop_front()) {
    const SpeechWord& typed = forced_entries_.front();
    if (std::ranges::count(standing_, typed.forced, &SpeechWord::forced) == 0) Send(typed, true);
  }
  if (has_words && Settings().auto_flush) send_(end, kSpokenPause);

  std::vector<SpeechWord> words = std::exchange(words_, {});
  for (SpeechWord& word : words) word.time = TimeOfStrokes(word);
  sent_words_.clear();
  standing_.clear();
  return words;
}

/// The time that the strokes of a word bear. One that went out early keeps the time that it seemed
/// to have then.
std::int32_t WordRoad::TimeOfStrokes(const SpeechWord& word) const {
  int nearest = 150;  // milliseconds by which the start of a word shifts
  std::int32_t time = word.time;
  for (const SpeechWord& sent : standing_) {
    const int apart = std::abs(SpeechTimeBetween(sent.time, word.time));
    if (sent.time == 0 || sent.text != word.text || apart >= nearest) continue;
    nearest = apart;
    time = sent.time;
  }
  return time;
}

void WordRoad::ReadWords(const Utterance& utterance, int count) {
  words_.clear();
  forced_among_words_ = 0;
  for (const HeardWord& word : std::span(utterance.words).first(count)) {
    AddWord(word.text, SpeechTime(utterance.time + word.start));
  }
}

void WordRoad::AddWord(const std::string& item, std::int32_t time) {
  AddForcedEntries(time);
  SpeechWord word = ReadForms(item);
  word.time = time;
  if (word.written != word.text) return words_.push_back(std::move(word));
  std::ranges::replace(word.text, '_', ' ');
  for (const std::string& piece : SplitString(word.text, ' ')) {
    if (!piece.empty()) words_.push_back({piece, piece, time});
  }
}

// Typed words -------------------------------------------------------------------------------------

void WordRoad::InsertForcedEntry(std::string text, std::int32_t time) {
  forced_entries_.push_back({text, text, SpeechTime(time), ++forced_count_});
}

void WordRoad::AddForcedEntries(std::int32_t until) {
  while (forced_among_words_ < forced_entries_.size() &&
         SpeechTimeBetween(forced_entries_[forced_among_words_].time, until) > 0) {
    words_.push_back(forced_entries_[forced_among_words_++]);
  }
}

void WordRoad::OnQuietUntil(std::int32_t time) {
  while (!forced_entries_.empty() && SpeechTimeBetween(forced_entries_.front().time, time) >= 0) {
    const SpeechWord typed = forced_entries_.front();
    forced_entries_.pop_front();
    send_(typed.time, typed.text);
    if (Settings().auto_flush) send_(typed.time, kSpokenPause);
  }
}

void WordRoad::SendForcedEntries() {
  while (!forced_entries_.empty()) OnQuietUntil(forced_entries_.front().time);
}

// Sending -----------------------------------------------------------------------------------------

void WordRoad::SendOut(bool timed) {
  // A change of the first word alone isn't worth rewriting all the others.
  const bool third_stands =
      words_.size() > 2 && sent_words_.size() > 2 && words_[2].text == sent_words_[2].text;
  std::size_t keep = third_stands ? 1 : 0;
  while (keep < std::min(words_.size(), sent_words_.size()) &&
         words_[keep].text == sent_words_[keep].text) {
    ++keep;
  }
  std::size_t resume = keep;
  if (static_cast<int>(sent_words_.size() - keep) >
      std::max(Settings().speech_words_rewritten, 0)) {
    WriteLog("Speech: Max deletes exceeded");
    std::tie(keep, resume) = FindWhereToGoOn();
  }
  for (std::size_t i = keep; i < sent_words_.size(); ++i) Withdraw();
  for (std::size_t i = resume; i < words_.size(); ++i) Send(words_[i], timed);
}

/// What was sent becomes what was said. Nothing will put it right later, so no change is too far
/// back.
void WordRoad::SendFinalWords() {
  std::size_t keep = 0;
  while (keep < std::min(words_.size(), standing_.size()) &&
         words_[keep].text == standing_[keep].text) {
    ++keep;
  }
  while (standing_.size() > keep) Withdraw();
  for (std::size_t i = keep; i < words_.size(); ++i) Send(words_[i], true);
}

/// How many sent words stay, and the first new word that follows them.
std::pair<std::size_t, std::size_t> WordRoad::FindWhereToGoOn() const {
  constexpr int kTries = 6;
  const int last = static_cast<int>(sent_words_.size()) - 1;
  for (int sent = last; sent >= 0 && last - sent <= Settings().speech_words_rewritten; --sent) {
    for (int shift = 0; shift < kTries; ++shift) {
      for (const int now : {sent + shift, sent - shift}) {
        if (SameThreeWords(sent, now)) return {sent + 1, now + 1};
      }
    }
  }
  return {sent_words_.size(), sent_words_.size()};
}

bool WordRoad::SameThreeWords(int sent, int now) const {
  constexpr int kWords = 3;
  if (sent < kWords || now < kWords || now >= std::ssize(words_)) return false;
  for (int back = 0; back < kWords; ++back) {
    if (sent_words_[sent - back].text != words_[now - back].text) return false;
  }
  return true;
}

void WordRoad::Send(SpeechWord word, bool timed) {
  if (word.forced != 0 && std::ranges::count(standing_, word.forced, &SpeechWord::forced) > 0) {
    word = {};  // it stands further back already
  }
  if (!timed) word.time = 0;
  send_(word.time, word.text);
  standing_.push_back(std::move(word));
}

/// Takes back the last word that was sent, but never one of the utterance before.
void WordRoad::Withdraw() {
  if (standing_.empty()) return;
  for (int i = CountWordsOfStrokes(standing_.back().text); i > 0; --i) send_(0, kSpokenWithdrawal);
  standing_.pop_back();
}

}  // namespace quorvex
