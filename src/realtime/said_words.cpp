#include "realtime/said_words.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "document/sharing/letters.h"

namespace quorvex {

namespace {

/// More than any screen shows, or a broken connection takes with it.
constexpr std::size_t kKeptWords = 1000;
/// How many words, or pieces of them, may come again before the one that was taken back.
constexpr int kReach = 16;

constexpr std::u16string_view kSentenceMarks = u".,?!:;";
bool IsSentenceMark(char16_t c) { return kSentenceMarks.find(c) != kSentenceMarks.npos; }

/// Whether this is a code that stands between letters, as for capitals.
bool IsCode(char16_t c) { return c < u' '; }

/// The strokes that have written the word there. `next`: the first one of the word behind it.
StrokeRange FindStrokes(const CDocHandle& at, std::u16string_view word, int* next = nullptr) {
  const CParagraph& paragraph = at.GetParagraph();
  const CodedText& text = paragraph.text();
  const auto find_letter = [&text](int from) {
    while (from < text.size() && !IsLetter(text.At(from)) && !IsDigitChar(text.At(from))) {
      from = text.NextText(from);
    }
    return from;
  };
  const int start = find_letter(text.SkipCodes(std::max(at.index(), 0)));
  int last = start, end = start;
  for (auto left = std::ranges::count_if(word, IsOfWord); left > 0 && end < text.size(); --left) {
    last = end;
    end = find_letter(text.NextText(end));
  }
  const int first = paragraph.GetStrokeNumberAt(start).first;
  const int behind = paragraph.GetStrokeNumberAt(last).end();
  if (next) *next = end < text.size() ? paragraph.GetStrokeNumberAt(end).first : behind;
  return {first, behind - first};
}

/// Whether the paragraph has these letters from an index on, in capitals or not.
bool StandsAt(const CParagraph& paragraph, int begin, std::u16string_view said,
              ShownLetters letters) {
  const CodedText& text = paragraph.text();
  int end = begin;
  for (std::size_t i = 0; i < said.size() && end < text.size(); ++i) end = text.NextText(end);
  return ToLowerW(ToReceiversLetters(paragraph.GetPlainText(begin, end), letters)) == said;
}

/// Where the word stands between two indexes: somebody may have typed others in front of it.
std::optional<int> FindWord(const CParagraph& paragraph, int begin, int end,
                            std::u16string_view said, ShownLetters letters) {
  for (int at = begin; at < end; at = paragraph.text().NextText(at)) {
    if (StandsAt(paragraph, at, said, letters)) return at;
  }
  return {};
}

}  // namespace

int SaidWords::Add(std::u16string text, const std::optional<CDocHandle>& place) {
  const std::size_t length = text.size();
  const bool begins_word = std::exchange(ends_word_, false) || text.starts_with(u' ');
  std::optional<CDocHandle> letter = place;
  if (letter && letter->paragraph()) letter->SkipToTextChar();
  Entry& entry = words_.emplace_back(Entry{
      ++last_number_, std::move(text), std::optional<LetterPlace>(letter), length, begins_word});
  if (letter && letter->paragraph()) {
    entry.strokes = FindStrokes(*letter, entry.text);
    entry.last_stroke = letter->GetStrokeUnit(entry.strokes.end() - 1);
  }
  return last_number_;
}

int SaidWords::AddAgain(std::u16string text, const std::optional<CDocHandle>& place) {
  const int number = Add(std::move(text), place);
  words_.back().kind = kAgain;
  return number;
}

void SaidWords::AddHead(std::u16string text, const CDocHandle* place) {
  last_head_.reset();
  if (place) last_head_.emplace(*place);
  EndWord();
  Add(std::move(text), {});
  words_.back().kind = kHead;
  EndWord();
}

void SaidWords::TakeBackHead(bool has_gone_out) {
  const auto last = std::ranges::find_if(words_.rbegin(), words_.rend(), [](const Entry& entry) {
    return entry.kind == kHead && entry.left > 0;
  });
  if (last == words_.rend()) return;
  last->left = 0;
  if (!has_gone_out) words_.erase(std::next(last).base());
}

SaidWords::Entry* SaidWords::FindLastSaid() {
  const auto last = std::ranges::find_if(std::views::reverse(words_), [](const Entry& entry) {
    return entry.kind == kRunning && entry.left > 0;
  });
  return last == std::views::reverse(words_).end() ? nullptr : &*last;
}

char16_t SaidWords::TakeBackCharacter(int& erased) {
  erased = 1;
  Entry* const last = FindLastSaid();
  if (!last) return u'\0';
  const char16_t character = last->text[--last->left];
  if (last->unsent > 0) {
    --last->unsent;
    erased = 0;
  } else {
    erased -= static_cast<int>(std::exchange(last->unsent, 0));
  }
  // What has never left isn't shown yet when it comes again.
  if (last->is_deleted && last->left == 0) last->text = u" ";
  return character;
}

bool SaidWords::TakeBackBlank() {
  const Entry* const last = FindLastSaid();
  int erased = 0;
  return last && last->text[last->left - 1] == u' ' && TakeBackCharacter(erased) != u'\0';
}

/// The index of the first of the last words that were taken back, whole or in part.
std::size_t SaidWords::FindTakenBack() const {
  std::size_t first = words_.size();
  while (first > 0 && words_[first - 1].kind == kRunning &&
         (words_[first - 1].IsTakenBack() || words_[first - 1].BelongsToNext())) {
    if (words_[--first].left > 0) break;
  }
  return first;
}

bool SaidWords::TakesNoMark() const {
  const auto last = std::ranges::find_if_not(std::views::reverse(words_), &Entry::IsBlank);
  if (last == std::views::reverse(words_).end() || !last->IsTakenBack()) return false;
  return last->kind == kHead || IsSentenceMark(last->text[last->text.find_last_not_of(u' ')]);
}

std::size_t SaidWords::TakeUp(std::u16string_view text, const std::optional<CDocHandle>& place) {
  const std::size_t first = FindTakenBack(), half_word = FindHalfWord();
  if (half_word > 0 && half_word < first) return 0;  // that has to come first
  if (const std::size_t shown = TakeUpFrom(first, text, place); shown > 0) return shown;
  if (half_word > 0) return 0;
  // The last word may come again without those before it.
  std::size_t last = words_.size();
  while (last > first && (last == words_.size() || !words_[last].begins_word)) --last;
  if (last == first) return 0;
  if (const std::size_t shown = TakeUpFrom(last, text, place); shown > 0) return shown;
  // So may one that somebody has typed among them.
  const LetterId letter = place ? LetterPlace(*place).letter() : 0;
  const auto typed = std::ranges::find_if(words_.begin() + static_cast<std::ptrdiff_t>(first),
                                          words_.end(), [letter](const Entry& entry) {
                                            return entry.begins_word && letter != 0 &&
                                                   entry.place && entry.place->letter() == letter;
                                          });
  const auto number = static_cast<std::size_t>(typed - words_.begin());
  return typed != words_.end() ? TakeUpFrom(number, text, place) : 0;
}

/// Only letters have to agree: rows may have left blanks away, and marks may have changed between
/// the words, or at the end.
std::size_t SaidWords::TakeUpFrom(std::size_t first, std::u16string_view text,
                                  const std::optional<CDocHandle>& place) {
  std::size_t entry = first, at = first < words_.size() ? words_[first].left : 0, used = 0;
  std::size_t taken_up = 0;  // without marks that are new at the end
  const auto skip_ended = [&] {
    while (entry < words_.size() && at == words_[entry].text.size()) ++entry, at = 0;
    return entry < words_.size();
  };
  bool has_begun = false;
  while (used < text.size() && skip_ended()) {
    const char16_t wanted = text[used], shown = words_[entry].text[at];
    const bool is_same = ToLowerChar(wanted) == ToLowerChar(shown) ||
                         (IsSentenceMark(wanted) && IsSentenceMark(shown));
    if (!is_same && IsOfWord(wanted) && IsOfWord(shown)) return 0;
    const bool skips_wanted = !IsOfWord(wanted) && (wanted == u' ' || has_begun);
    if (!is_same && !skips_wanted && IsOfWord(shown)) return 0;
    has_begun |= is_same && wanted != u' ';
    if (is_same || skips_wanted) ++used;
    if (is_same || (skips_wanted && shown != u' ')) taken_up = used;
    if (is_same || !skips_wanted) ++at;
  }
  const bool goes_on = skip_ended() && (at > 0 || !words_[entry].begins_word);
  const bool is_cut = goes_on && IsOfWord(words_[entry].text[at]) && IsOfWord(text.back());
  if (!has_begun || is_cut) return 0;
  for (std::size_t i = first; i < words_.size() && i <= entry; ++i) {
    if (words_[i].left == 0) words_[i].place = std::optional<LetterPlace>(place);
    words_[i].left = i < entry ? words_[i].text.size() : std::max(words_[i].left, at);
  }
  ends_word_ = false;
  return taken_up;
}

/// Whether the strokes of a word that was taken back still have text there.
bool SaidWords::IsWrittenAnew(const Entry& said, const CParagraph& paragraph) {
  const int end = said.strokes.end();
  return said.place && said.place->paragraph() == &paragraph && said.strokes.count > 0 &&
         end <= paragraph.GetStrokeNumberAt(paragraph.GetTextLength()).end() &&
         paragraph.GetStrokeUnit(end - 1) == said.last_stroke;
}

std::size_t SaidWords::TakeUpRewritten(std::u16string_view text,
                                       const std::optional<CDocHandle>& place) {
  const std::u16string_view word = text.substr(0, text.find_last_not_of(kSentenceMarks) + 1);
  if (!std::ranges::any_of(word, IsOfWord) || !place || !place->paragraph()) return 0;
  const CParagraph& paragraph = place->GetParagraph();
  int next = 0;
  const StrokeRange strokes = FindStrokes(*place, word, &next);
  const std::size_t first = FindTakenBack();
  std::size_t end = first;
  int said_to = 0;
  for (std::size_t i = first; i < words_.size() && words_[i].strokes.first < strokes.end(); ++i) {
    if (words_[i].IsBlank()) continue;
    if (!IsWrittenAnew(words_[i], paragraph)) return 0;
    said_to = words_[i].strokes.end();
    end = i + 1;
  }
  if (end == first || words_[first].strokes.first > strokes.first) return 0;
  if (said_to < strokes.end()) {  // the "10-" of "10-15" may be known
    const auto letter = std::ranges::find_if_not(word | std::views::reverse, IsOfWord);
    const std::u16string_view start(word.begin(), letter.base());
    return start.size() < word.size() ? TakeUpRewritten(start, place) : 0;
  }
  const ParagraphUnit last_stroke = words_[end - 1].last_stroke;
  bool has_mark = !IsOfWord(words_[end - 1].text.back());
  const auto is_mark = [](const Entry& entry) {
    return !entry.IsBlank() && std::ranges::none_of(entry.text, IsOfWord);
  };
  for (; end < words_.size() && is_mark(words_[end]); ++end) has_mark = true;
  const std::u16string before = words_[first].text.substr(0, words_[first].left);
  const int said_from = words_[first].strokes.first;
  for (std::size_t i = first; i < end; ++i) {
    Entry& entry = words_[i];
    if (!entry.shown) entry.shown = std::move(entry.text);
    entry.text.clear();
    entry.left = 0;
    entry.place = std::optional<LetterPlace>(place);
  }
  Entry& now = words_[end - 1];
  const std::u16string_view known = has_mark ? text : word;
  now.begins_word = words_[first].begins_word;
  now.text = before + std::u16string(known);
  now.left = now.text.size();
  now.strokes = {said_from, said_to - said_from};
  now.last_stroke = last_stroke;
  if (next < said_to) now.text += u' ';  // it also stands for the next word
  ends_word_ = false;
  return known.size();
}

std::u16string SaidWords::TakeBackWordStart(int most_letters, std::optional<CDocHandle>& place) {
  std::u16string start;
  std::size_t first = words_.size();
  // Words behind it may have been taken back, and its speaker named again.
  const bool passes_name = ends_word_ && GoesOnAt(place);
  while ((!ends_word_ || passes_name) && first > 0 &&
         (words_[first - 1].kind == kRunning || words_[first - 1].left == 0 || passes_name)) {
    const Entry& piece = words_[--first];
    if (piece.kind == kHead) continue;
    start.insert(0, piece.text, 0, piece.left);
    if (piece.begins_word && !start.empty()) break;
  }
  const std::u16string_view word = std::u16string_view(start).substr(start.find_last_of(u' ') + 1);
  if (word.empty() || std::ssize(word) > most_letters) return {};
  for (; first < words_.size(); ++first) {
    if (words_[first].kind != kHead) words_[first].left = 0;
  }
  // Without the blank: the transcript has none in front of a paragraph's first word.
  const auto marks = std::ranges::count_if(word, IsLiteralMark);
  if (place) place->MoveChars(-static_cast<int>(std::ssize(word) - marks));
  return start;
}

/// The index behind the last piece of a word whose ending was taken back; 0 if there is none. A
/// name may have been told since.
std::size_t SaidWords::FindHalfWord() const {
  std::size_t end = words_.size();
  while (end > 0 && (words_[end - 1].left == 0 || words_[end - 1].kind == kHead)) --end;
  if (end == 0 || words_[end - 1].kind != kRunning) return 0;
  const Entry& last = words_[end - 1];
  const bool has_lost_piece = end < words_.size() && !words_[end].begins_word;
  const char16_t lost = last.IsTakenBack() ? last.text[last.left]
                        : has_lost_piece   ? words_[end].text[0]  // there may be none
                                           : u' ';
  return IsOfWord(last.text[last.left - 1]) && IsOfWord(lost) ? end : 0;
}

std::u16string SaidWords::TakeBackHalfWord(std::optional<CDocHandle>& place) {
  std::u16string word;
  for (std::size_t i = FindHalfWord(); i > 0; --i) {
    Entry& piece = words_[i - 1];
    word.insert(0, piece.text, 0, std::exchange(piece.left, 0));
    if (!piece.begins_word) continue;
    if (piece.place && piece.place->paragraph()) place.emplace(*piece.place);
    break;
  }
  return word;
}

bool SaidWords::GoesOnAt(const std::optional<CDocHandle>& place) const {
  if (!place) return !ends_word_;  // nobody knows
  const CDocHandle* const last = FindLastPlace();
  if (!last || !place->paragraph() || last->paragraph() != place->paragraph()) return false;
  const auto between = place->GetParagraph().GetPlainText(last->index(), place->index());
  if (between.empty() || between.find(u' ') != between.npos) return false;
  // Behind a break of the captions only an ending goes on, and no mark.
  return !ends_word_ || (IsWordCharNotHyphen(between.back()) && IsWordChar(place->GetChar()));
}

std::vector<SaidWords::Word> SaidWords::FindWords(const CEngDoc& document, int first,
                                                  int last) const {
  std::vector<Word> found;
  for (auto at = std::ranges::lower_bound(words_, first, {}, &Entry::number);
       at != words_.end() && at->number <= last; ++at) {
    // A blank may stand in front of a word that was written while output was off.
    const bool is_there =
        !at->IsBlank() && at->StandsThere() && &at->place->GetDocument() == &document;
    if (is_there) found.push_back({at->number, &*at->place});
  }
  return found;
}

int SaidWords::FindNextWord(int from) const {
  const auto next =
      std::find_if(std::ranges::lower_bound(words_, from, {}, &Entry::number), words_.end(),
                   [](const Entry& e) { return e.StandsThere() && !e.IsBlank(); });
  return next == words_.end() ? last_number_ + 1 : next->number;
}

const CDocHandle* SaidWords::FindLastPlace() const {
  const auto last = std::ranges::find_if(std::views::reverse(words_), &Entry::StandsThere);
  return last == std::views::reverse(words_).end() ? nullptr : &*last->place;
}

bool SaidWords::StandThere(int from) const {
  return std::any_of(std::ranges::lower_bound(words_, from, {}, &Entry::number), words_.end(),
                     [](const Entry& e) { return e.place && e.place->paragraph(); });
}

bool SaidWords::IsGone(int number) const {
  const auto entry = std::ranges::lower_bound(words_, number, {}, &Entry::number);
  return entry != words_.end() && entry->number == number && entry->place &&
         !entry->place->paragraph();
}

const CDocHandle* SaidWords::FindEmptyParagraph() const {
  const auto all = std::views::reverse(words_);
  const auto last = std::ranges::find_if(all, [](const Entry& entry) { return entry.left > 0; });
  const bool is_empty = last != all.end() && last->kind == kHead;
  return is_empty && last_head_ && last_head_->paragraph() ? &*last_head_ : nullptr;
}

bool SaidWords::IsRunningText(int number) const {
  const auto entry = std::ranges::lower_bound(words_, number, {}, &Entry::number);
  return entry != words_.end() && entry->number == number && entry->kind == kRunning;
}

const CDocHandle* SaidWords::FindStartOf(std::u16string_view letters) const {
  const CDocHandle* start = nullptr;
  for (const Entry& entry : std::views::reverse(words_)) {
    const std::u16string own =
        entry.is_deleted ? std::u16string() : GetLetters(entry.GetShown(false));
    if (entry.kind == kHead && !own.empty()) {
      start = nullptr;
    } else if (!own.empty() && entry.StandsThere()) {
      start = &*entry.place;
    }
    if (own.ends_with(letters)) return start;
    if (letters.ends_with(own)) {
      letters.remove_suffix(own.size());
    } else if (entry.left > 0 && entry.kind != kHead && !entry.is_deleted) {
      return nullptr;
    }
  }
  return nullptr;
}

int SaidWords::FindLastLetters(std::size_t count) const {
  int first = last_number_ + 1;
  for (const Entry& entry : std::views::reverse(words_)) {
    if (entry.text.size() > count) break;
    count -= entry.text.size();
    first = entry.number;
  }
  return first;
}

/// Whether a word is hidden by now. One that no longer stands there has been corrected, and is
/// taken to have been what stands there now. `next`: where the word behind it was said; it reaches
/// no further.
SaidWords::Look SaidWords::LookUp(const Entry& entry, int next, const HiddenText& hidden) const {
  if (hidden.IsEmpty()) return kOpen;
  const CParagraph& paragraph = entry.place->GetParagraph();
  const char16_t mark = GetRedactionMark(entry.place->GetDocument().header().layout);
  const std::u16string marks = ToReceiversLetters(std::u16string{u' ', mark}, letters_);
  const CodedText& text = paragraph.text();
  std::u16string said = ToLowerW(entry.text.substr(0, entry.left));
  TrimMarks(said);
  int begin = text.SkipCodes(std::max(entry.place->index(), 0));
  // A lone mark such as a dash keeps the blank before it, which stands in front of its place.
  const std::u16string letters = said.substr(std::min(said.find_first_not_of(u' '), said.size()));
  const auto found = FindWord(paragraph, begin, next, letters, letters_);
  if (found) {
    begin = *found;
    said = letters;
  }
  int end = begin;
  Look look = kOpen;
  for (std::size_t i = 0; end < text.size() && (i < said.size() || (!found && end < next)); ++i) {
    const bool is_mark = i < said.size() && (IsCode(said[i]) || marks.find(said[i]) != marks.npos);
    if (hidden.Holds(end)) look = std::max(look, is_mark ? kSentAsMarks : kToBeHidden);
    end = text.NextText(end);
  }
  if (look != kOpen || found) return look;
  return FollowsRedacted(paragraph, begin) ? kToBeHidden : kOpen;
}

/// How screens may show the word that a piece belongs to: without what was taken back, or with it
/// where nothing can be erased. They show it without the marks for capitals.
std::vector<std::u16string> SaidWords::GetReadings(std::size_t piece) const {
  std::size_t at = piece;
  while (at > 0 && !words_[at].begins_word) --at;
  std::vector<std::u16string> readings(2);
  do {
    readings[0] += words_[at].GetShown(true);
    readings[1] += words_[at].GetShown(false);
  } while (++at < words_.size() && !words_[at].begins_word);
  readings.emplace_back(words_[piece].GetShown(false));
  for (std::u16string& reading : readings) {
    std::ranges::replace(reading, kLockSpace, u' ');
    std::erase_if(reading, IsCode);
    TrimMarks(reading);  // those may stand on another row
  }
  return readings;
}

std::u16string SaidWords::GetLettersBehind(std::size_t piece, bool erases, int from) const {
  std::u16string letters;
  for (std::size_t i = piece + 1; i < words_.size(); ++i) {
    const Entry& entry = words_[i];
    if (entry.look == kToBeHidden || entry.number < from) continue;
    letters += GetLetters(entry.GetShown(erases));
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

/// The index of the first of the last words, which every look takes in.
std::size_t SaidWords::FindLastOnes() const {
  return words_.size() - std::min(words_.size(), kKeptWords);
}

std::vector<RedactedWord> SaidWords::TakeRedacted(bool erases, int from, int waiting) {
  looked_at_ = GetState();
  std::vector<RedactedWord> redacted;
  const CParagraph* paragraph = nullptr;
  HiddenText hidden;
  std::array<const CDocHandle*, 3> next{};  // of each kind, in the order of the transcript
  int behind = kReach;                      // so many words come before a redacted one
  const std::size_t last_ones = FindLastOnes();
  for (std::size_t i = words_.size(); i-- > 0 && (i >= last_ones || words_[i].number >= from);) {
    Entry& entry = words_[i];
    const Look before = entry.look;
    if (entry.BelongsToNext()) {
      entry.look = words_[i + 1].look;
    } else if (entry.left == 0) {
      if (behind < kReach && entry.kind != kHead) entry.look = kToBeHidden;
    } else if (before != kToBeHidden && entry.place && entry.place->paragraph()) {
      if (std::exchange(paragraph, entry.place->paragraph()) != entry.place->paragraph()) {
        const bool hides = HidesRedacted(entry.place->GetDocument());
        hidden = hides ? HiddenText(*paragraph, 0, paragraph->GetTextLength()) : HiddenText();
      }
      const CDocHandle* const place = next[entry.kind];
      const bool is_last =
          !place || place->paragraph() != paragraph || place->index() < entry.place->index();
      const int end = is_last ? paragraph->GetTextLength() : place->index();
      entry.look = entry.is_deleted ? kToBeHidden : LookUp(entry, end, hidden);
    }
    if (entry.place) next[entry.kind] = &*entry.place;
    if (entry.kind == kRunning && entry.left > 0) behind = entry.look == kOpen ? behind + 1 : 0;
    if (entry.look == kToBeHidden && before != kToBeHidden) {
      if (i < last_ones) {
        redacted.push_back({entry.number, entry.left == 0});  // it may wait, but no screen shows it
        continue;
      }
      redacted.push_back({entry.number, entry.left == 0, GetLetters(entry.GetShown(erases)),
                          GetLettersBehind(i, erases), GetReadings(i),
                          GetLettersBehind(i, erases, waiting).size()});
    }
  }
  return redacted;
}

bool SaidWords::Place::IsHidden() const {
  return start.paragraph() && HidesRedacted(start.GetDocument()) && HoldsRedacted(start, end);
}

int SaidWords::AddRecord(const std::vector<Stretch>& places) {
  Record& record = records_.emplace_back(++last_number_);
  for (const Stretch& place : places) {
    record.places.push_back({place.start, StayingPosition(place.end)});
  }
  return last_number_;
}

std::vector<int> SaidWords::TakeRedactedRecords(int from) {
  if (!words_.empty()) from = std::min(from, words_[FindLastOnes()].number);
  std::vector<int> redacted;
  std::erase_if(records_, [&](const Record& record) {
    const bool is_redacted =
        record.number >= from && std::ranges::any_of(record.places, &Place::IsHidden);
    if (is_redacted) redacted.push_back(record.number);
    return is_redacted;
  });
  return redacted;
}

void SaidWords::FindReturned(std::optional<LetterPlace>& waiting) {
  const auto is_there = [](const auto& place) { return place && place->paragraph() != nullptr; };
  const CDocHandle* const last = is_there(waiting) ? &*waiting : FindLastPlace();
  const Letters* const letters = last ? last->GetDocument().Find<Letters>() : nullptr;
  if (!letters || std::exchange(returns_, letters->returns()) == letters->returns()) return;
  std::vector<LetterPlace*> places;
  const auto add = [&](std::optional<LetterPlace>& place) {
    const bool is_here = is_there(place) && &place->GetDocument() == &last->GetDocument();
    if (is_here) places.push_back(&*place);
  };
  for (Entry& entry : words_) add(entry.place);
  add(waiting);
  quorvex::FindReturned(places);
}

void SaidWords::FindGone(const std::map<int, CDocHandle>& places) {
  for (Entry& entry : words_) {
    const auto found = places.find(entry.number);
    const bool is_gone = entry.place && !entry.place->paragraph();
    if (is_gone && found != places.end()) entry.place.emplace(found->second);
  }
}

void SaidWords::ForgetFrom(int number) {
  while (!words_.empty() && words_.back().number >= number) words_.pop_back();
  EndWord();
}

void SaidWords::Forget(int number) {
  while (words_.size() > kKeptWords && words_.front().number < number) words_.pop_front();
  const int first = words_.empty() ? number : std::min(number, words_.front().number);
  while (!records_.empty() && records_.front().number < first) records_.pop_front();
}

}  // namespace quorvex
