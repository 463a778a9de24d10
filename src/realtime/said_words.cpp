#include "realtime/said_words.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "core/text/nearest_letters.h"
#include "document/model/redaction.h"

namespace quorvex {

namespace {

/// More than any screen shows, or a broken connection takes with it.
constexpr std::size_t kKeptWords = 1000;
/// So many words, or pieces of them, may come again before the one that was taken back.
constexpr int kReach = 16;

/// Between letters, as for capitals.
bool IsCode(char c) { return c >= 0 && c < ' '; }

bool IsOfWord(char c) { return IsLetter(c) || IsDigitChar(c); }

/// What every screen shows, however it breaks lines and whatever it does with blanks and marks.
std::string GetLetters(std::string_view text) {
  std::string letters = ToLowerCase(text);
  std::erase_if(letters, [](char c) { return !IsOfWord(c); });
  return letters;
}

/// False when the rows don't end in what was said. A word that has left the screen needs no more.
bool HideAtItsPlace(const std::vector<std::string*>& rows, const SaidWords::Word& word) {
  const std::string said = word.letters + word.behind;
  std::size_t left = said.size();
  std::vector<char*> found;
  for (std::string* row : std::views::reverse(rows)) {
    for (char& c : std::views::reverse(*row)) {
      if (left == 0) break;
      if (IsOfWord(c) && ToLowerChar(c) != said[--left]) return false;
      if (left < word.letters.size() && !IsCode(c)) found.push_back(&c);
    }
  }
  for (char* c : found) *c = ' ';
  return true;
}

}  // namespace

void HideWord(std::string& row, std::string_view word) {
  if (word.empty()) return;
  const std::string text = ToLowerCase(row), wanted = ToLowerCase(word);
  for (auto at = text.find(wanted); at != text.npos; at = text.find(wanted, at + 1)) {
    const std::size_t end = at + word.size();
    const bool is_part = (at > 0 && IsOfWord(text[at - 1]) && IsOfWord(text[at])) ||
                         (end < text.size() && IsOfWord(text[end - 1]) && IsOfWord(text[end]));
    if (!is_part) std::fill_n(row.begin() + static_cast<std::ptrdiff_t>(at), word.size(), ' ');
  }
}

void HideWord(const std::vector<std::string*>& rows, const SaidWords::Word& word) {
  if (HideAtItsPlace(rows, word)) return;
  for (std::string* row : rows) {
    for (const std::string& reading : word.readings) HideWord(*row, reading);
  }
}

int SaidWords::Add(std::string text, const std::optional<CDocHandle>& place) {
  const std::size_t length = text.size();
  const bool begins_word = std::exchange(ends_word_, false) || text.starts_with(' ');
  words_.push_back({++last_number_, std::move(text), place, length, begins_word});
  return last_number_;
}

int SaidWords::AddAgain(std::string text, const std::optional<CDocHandle>& place) {
  const int number = Add(std::move(text), place);
  words_.back().kind = kAgain;
  return number;
}

void SaidWords::AddHead(std::string text) {
  EndWord();
  Add(std::move(text), {});
  words_.back().kind = kHead;
  EndWord();
}

void SaidWords::TakeBackHead() {
  const auto last = std::ranges::find_if(std::views::reverse(words_), [](const Entry& entry) {
    return entry.kind == kHead && entry.left > 0;
  });
  if (last != std::views::reverse(words_).end()) last->left = 0;
}

void SaidWords::TakeBackCharacter() {
  const auto last = std::ranges::find_if(std::views::reverse(words_), [](const Entry& entry) {
    return entry.kind == kRunning && entry.left > 0;
  });
  if (last != std::views::reverse(words_).end()) --last->left;
}

/// The first of the last words that have lost their end, or all.
std::size_t SaidWords::FindTakenBack() const {
  std::size_t first = words_.size();
  while (first > 0 && words_[first - 1].kind == kRunning && words_[first - 1].IsTakenBack()) {
    if (words_[--first].left > 0) break;
  }
  return first;
}

/// Rows may have left blanks away, and marks may have changed between the words.
std::size_t SaidWords::TakeUp(std::string_view text, const std::optional<CDocHandle>& place) {
  const std::size_t first = FindTakenBack();
  std::size_t entry = first, at = first < words_.size() ? words_[first].left : 0, used = 0;
  const auto skip_ended = [&] {
    while (entry < words_.size() && at == words_[entry].text.size()) ++entry, at = 0;
    return entry < words_.size();
  };
  bool has_begun = false;
  while (used < text.size() && skip_ended()) {
    const char wanted = text[used], shown = words_[entry].text[at];
    const bool is_same = ToLowerChar(wanted) == ToLowerChar(shown);
    if (!is_same && IsOfWord(wanted) && IsOfWord(shown)) return 0;
    const bool skips_wanted = !IsOfWord(wanted) && (wanted == ' ' || has_begun);
    if (!is_same && !skips_wanted && IsOfWord(shown)) return 0;
    has_begun |= is_same && wanted != ' ';
    if (is_same || skips_wanted) ++used;
    if (is_same || !skips_wanted) ++at;
  }
  const bool goes_on = skip_ended() && (at > 0 || !words_[entry].begins_word);
  const bool is_cut = goes_on && IsOfWord(words_[entry].text[at]) && IsOfWord(text.back());
  if (!has_begun || is_cut) return 0;
  for (std::size_t i = first; i < words_.size() && i <= entry; ++i) {
    if (words_[i].left == 0) words_[i].place = place;
    words_[i].left = i < entry ? words_[i].text.size() : std::max(words_[i].left, at);
  }
  ends_word_ = false;
  return used;
}

std::string SaidWords::TakeBackWordStart() {
  std::string start;
  for (std::size_t i = words_.size(); i-- > 0 && !ends_word_;) {
    start.insert(0, words_[i].text, 0, std::exchange(words_[i].left, 0));
    if (words_[i].begins_word) break;
  }
  return start.erase(0, start.find_last_of(' ') + 1);
}

/// A word that no longer stands there has been corrected. It is taken to have been what stands
/// there now.
SaidWords::Look SaidWords::LookUp(const Entry& entry, const HiddenText& hidden) {
  if (hidden.IsEmpty()) return kOpen;
  const CParagraph& paragraph = entry.place->GetParagraph();
  const char16_t mark = GetRedactionMark(entry.place->GetDocument().header().layout);
  const std::string marks = ToNearestLetters(std::u16string{u' ', mark});
  const CodedText& text = paragraph.text();
  int begin = text.SkipCodes(std::max(entry.place->index(), 0));
  // At the start of a row the blank before the word has been left away.
  while (!entry.text.starts_with(' ') && begin < text.size() && text.At(begin) == u' ') {
    begin = text.NextText(begin);
  }
  int end = begin;
  Look look = kOpen;
  for (std::size_t i = 0; i < entry.left && end < text.size(); ++i) {
    const bool is_mark = IsCode(entry.text[i]) || marks.find(entry.text[i]) != marks.npos;
    if (hidden.Holds(end)) look = std::max(look, is_mark ? kSentAsMarks : kToBeHidden);
    end = text.NextText(end);
  }
  if (look != kOpen) return look;
  const std::string now = ToNearestLetters(paragraph.GetPlainText(begin, end));
  const bool is_corrected = ToLowerCase(now) != ToLowerCase(entry.text.substr(0, entry.left));
  return is_corrected && FollowsRedacted(paragraph, begin) ? kToBeHidden : kOpen;
}

/// The word that a piece belongs to, also as it stands where nothing can be taken back. Screens
/// show it without the marks for capitals.
std::vector<std::string> SaidWords::GetReadings(std::size_t piece) const {
  std::size_t at = piece;
  while (at > 0 && !words_[at].begins_word) --at;
  std::vector<std::string> readings(2);
  do {
    readings[0] += words_[at].text.substr(0, words_[at].left);
    readings[1] += words_[at].text;
  } while (++at < words_.size() && !words_[at].begins_word);
  readings.push_back(words_[piece].text);
  for (std::string& reading : readings) {
    std::erase_if(reading, IsCode);
    // Marks around it may stand on another row.
    const auto last = std::find_if(reading.rbegin(), reading.rend(), IsOfWord);
    reading.erase(last.base(), reading.end());
    reading.erase(reading.begin(), std::ranges::find_if(reading, IsOfWord));
  }
  return readings;
}

std::string SaidWords::GetLettersBehind(std::size_t piece, bool erases) const {
  std::string letters;
  for (std::size_t i = piece + 1; i < words_.size(); ++i) {
    const Entry& entry = words_[i];
    if (entry.look == kToBeHidden) continue;
    letters += GetLetters(entry.text.substr(0, erases ? entry.left : entry.text.size()));
  }
  return letters;
}

SaidWords::State SaidWords::GetState() const {
  const auto last = std::find_if(words_.rbegin(), words_.rend(), [](const Entry& entry) {
    return entry.place && entry.place->paragraph();
  });
  if (last == words_.rend()) return {.number = last_number_};
  const CEngDoc& document = last->place->GetDocument();
  return {last_number_, document.revision(), HidesRedacted(document)};
}

bool SaidWords::MayHaveChanged() const { return GetState() != looked_at_; }

std::vector<SaidWords::Word> SaidWords::TakeRedacted(bool erases) {
  looked_at_ = GetState();
  std::vector<Word> redacted;
  const CParagraph* paragraph = nullptr;
  HiddenText hidden;
  int behind = kReach;  // so many words come before a redacted one
  for (std::size_t i = words_.size(); i-- > 0;) {
    Entry& entry = words_[i];
    const Look before = entry.look;
    if (entry.left == 0) {
      if (behind < kReach && entry.kind != kHead) entry.look = kToBeHidden;
    } else if (before != kToBeHidden && entry.place && entry.place->paragraph()) {
      if (std::exchange(paragraph, entry.place->paragraph()) != entry.place->paragraph()) {
        const bool hides = HidesRedacted(entry.place->GetDocument());
        hidden = hides ? HiddenText(*paragraph, 0, paragraph->GetTextLength()) : HiddenText();
      }
      entry.look = LookUp(entry, hidden);
    }
    if (entry.kind == kRunning && entry.left > 0) behind = entry.look == kOpen ? behind + 1 : 0;
    if (entry.look == kToBeHidden && before != kToBeHidden) {
      const std::size_t shown = erases ? entry.left : entry.text.size();
      redacted.push_back({entry.number, entry.left == 0, GetLetters(entry.text.substr(0, shown)),
                          GetLettersBehind(i, erases), GetReadings(i)});
    }
  }
  return redacted;
}

void SaidWords::Forget(int number) {
  while (words_.size() > kKeptWords && words_.front().number < number) words_.pop_front();
}

}  // namespace quorvex
