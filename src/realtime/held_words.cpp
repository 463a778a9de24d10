#include "realtime/held_words.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <limits>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

AirMarks MarkOnAir(std::size_t count, int switchings = 0) {
  AirMarks marks;
  marks.ReplaceLive(CodedText(), 0, 0, std::u16string(count, u'x'),
                    AirMark::kOnAir.After(static_cast<std::uint16_t>(switchings)));
  return marks;
}

/// How many characters are the same at the start of both texts, and at their end. The start has
/// whole words: when "cat" is deleted from "cat came", the "c" that is left belongs to "came".
std::pair<int, int> CountSameEnds(const std::u16string& a, const std::u16string& b) {
  std::ptrdiff_t start = std::ranges::mismatch(a, b).in1 - a.begin();
  const auto is_in_word = [start](const std::u16string& text) {
    return start < std::ssize(text) && text[start] != u' ';
  };
  const bool splits_word = is_in_word(a) || is_in_word(b);
  while (splits_word && start > 0 && a[start - 1] != u' ') --start;
  const auto end = std::mismatch(a.rbegin(), a.rend() - start, b.rbegin(), b.rend() - start);
  return {start, end.first - a.rbegin()};
}

/// The marks of the text as it is now: a corrected word has that of the word before, and a new one
/// has none.
AirMarks FindMarks(const HeldParagraph& held, int from, const std::u16string& now) {
  const std::u16string& text = held.text;
  const int size = static_cast<int>(text.size());
  const AirMarks on_air = MarkOnAir(text.size());
  // Behind another paragraph all of it has moved.
  const std::size_t moved = now.starts_with(text) ? now.npos : now.rfind(text);
  const int offset = moved == now.npos ? 0 : static_cast<int>(moved);
  AirMarks marks;
  bool is_first = true;
  for (const HeldParagraph::Word& word : held.words) {
    if (word.number < from || word.begin < 0 || word.end > size) continue;
    // The blanks go with the word behind them, also where its receiver has missed others.
    const std::size_t before =
        word.begin == 0 ? text.npos : text.find_last_not_of(u' ', word.begin - 1);
    const int begin = std::exchange(is_first, false) ? word.begin : static_cast<int>(before + 1);
    marks.Take(on_air, begin, word.end - begin, offset + begin);
  }
  if (offset > 0) return marks;
  const auto [start, end] = CountSameEnds(text, now);
  const std::u16string erased = text.substr(start, size - start - end);
  const std::u16string inserted = now.substr(start, now.size() - start - end);
  // Several words that were corrected are as many edits: each has the mark of its own word.
  std::vector<std::u16string> old_words = SplitString(erased, u' ');
  std::vector<std::u16string> new_words = SplitString(inserted, u' ');
  if (old_words.size() != new_words.size()) {
    old_words = {erased};
    new_words = {inserted};
  }
  CodedText before;
  before.Replace(0, 0, text);
  for (int at = size - end; !old_words.empty(); --at, old_words.pop_back(), new_words.pop_back()) {
    const int length = static_cast<int>(old_words.back().size());
    at -= length;
    marks.ReplaceEdited(before, at, length, new_words.back(), AirMark::kUnknown, false);
    marks.EndEdit();
    before.Replace(at, length, new_words.back());
  }
  return marks;
}

/// The paragraph in which the words stand now. Strokes that are translated anew after a crash may
/// give the last ones another id, perhaps one of theirs, and about the same time.
CParagraph* FindAgain(const CEngDoc& document, int id, const HeldParagraph& held) {
  constexpr int kMostApart = 2000;
  const auto get_distance = [&held](const CParagraph& paragraph) {
    return std::abs(TimeBytesToMs(paragraph.GetTimeStamp().time) - held.time);
  };
  // An answer of one word may have become quite another one.
  CParagraph* const own = document.GetParagraphById(id);
  if (own && get_distance(*own) == 0) return own;
  CParagraph* same = nullptr;
  int distance = kMostApart + 1;
  for (CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    if (get_distance(*at) >= distance || at->GetPlainText() != held.text) continue;
    same = at;
    distance = get_distance(*at);
  }
  if (same) return same;
  if (own) {
    const std::u16string now = own->GetPlainText();
    const auto [start, end] = CountSameEnds(held.text, now);
    if (2 * (start + end) >= std::min(std::ssize(held.text), std::ssize(now))) return own;
  }
  // Somebody may have joined it with the one before.
  for (CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    if (TimeBytesToMs(at->GetTimeStamp().time) > held.time) continue;
    return at->GetPlainText().find(held.text) != std::u16string::npos ? at : nullptr;
  }
  return nullptr;
}

/// What stands in the next paragraph by now, since somebody has split this one.
std::optional<HeldParagraph> FindSplitOff(const HeldParagraph& held, const CParagraph& paragraph) {
  const std::u16string rest = paragraph.Next() ? paragraph.Next()->GetPlainText() : u"";
  const bool is_split_off = !rest.empty() && held.text.size() > rest.size() &&
                            held.text.ends_with(rest) && !paragraph.GetPlainText().ends_with(rest);
  if (!is_split_off) return {};
  const int from = static_cast<int>(held.text.size() - rest.size());
  HeldParagraph split_off{held.time, rest, {}};
  for (const auto& [number, begin, end] : held.words) {
    if (end > from) split_off.words.push_back({number, std::max(begin - from, 0), end - from});
  }
  return split_off;
}

}  // namespace

bool OpensWord(std::u16string_view text) {
  text = text.substr(0, text.find_last_not_of(kLockSpace) + 1);  // French ones have a tied space
  if (text.empty()) return false;
  const char16_t mark = text.back();
  const bool begins_word = text.size() == 1 || text[text.size() - 2] == u' ';
  const bool is_quote = IsOpeningQuote(mark) || IsClosingQuote(mark) || IsOneOf(mark, u"\"'");
  return is_quote ? begins_word : IsOpeningMark(mark) || IsOneOf(mark, u"$£");
}

bool JoinsTextBefore(const CDocHandle& at) {
  if (!at.paragraph()) return true;  // somebody has deleted it
  const CParagraph& paragraph = at.GetParagraph();
  const int before = paragraph.text().PreviousText(at.index());
  return before != -1 && paragraph.GetCharAt(before) != u' ';
}

std::optional<HeldMark> TakeFirstMark(HeldWords& held) {
  std::optional<HeldMark> mark;
  int first = std::numeric_limits<int>::max();
  for (const auto& [id, paragraph] : held.paragraphs) {
    for (const auto& [number, begin, end] : paragraph.words) {
      if (number < held.from || number >= first) continue;
      first = number;
      const std::u16string_view text =
          std::u16string_view(paragraph.text).substr(begin, end - begin);
      const bool has_word = std::ranges::any_of(
          text, [](char16_t character) { return IsLetter(character) || IsDigitChar(character); });
      const bool is_mark =
          begin > 0 && !has_word && !OpensWord(std::u16string_view(paragraph.text).substr(0, end));
      mark = is_mark ? std::optional(HeldMark{id, ToNearestLetters(text)}) : std::nullopt;
    }
  }
  if (mark) held.from = first + 1;
  return mark;
}

std::optional<CDocHandle> MarkHeldWords(CEngDoc& document, const HeldWords& held,
                                        const CDocHandle& limit) {
  std::optional<CDocHandle> before;
  const auto mark = [&](CParagraph& paragraph, const HeldParagraph& words) {
    const AirMarks marks = FindMarks(words, held.from, paragraph.GetPlainText());
    int character = 0;
    for (CDocHandle at(document, paragraph); at.index() < paragraph.GetTextLength();
         at.SetIndex(at.index() + 1)) {
      if (!at.IsTextCharAt(at.index()) || marks.At(character++) != AirMark::kOnAir) continue;
      if (paragraph.air().At(at.index()) == AirMark::kOffAir) continue;
      if (!at.IsBefore(limit)) break;
      const int switchings = paragraph.air().At(at.index()).switchings;
      paragraph.TakeAirMarks(MarkOnAir(1, switchings), 0, 1, at.index());
      if (before && !at.IsBefore(*before)) continue;
      before = at;
      before->SetIndex(paragraph.text().PreviousText(at.index()));
    }
  };
  for (const auto& [id, words] : held.paragraphs) {
    CParagraph* const paragraph = FindAgain(document, id, words);
    if (!paragraph) continue;
    mark(*paragraph, words);
    if (const auto rest = FindSplitOff(words, *paragraph)) mark(*paragraph->Next(), *rest);
  }
  return before;
}

std::map<int, CDocHandle> FindWordsAgain(CEngDoc& document, const HeldWords& held) {
  std::map<int, CDocHandle> places;
  for (const auto& [id, words] : held.paragraphs) {
    CParagraph* const paragraph = FindAgain(document, id, words);
    if (!paragraph) continue;
    const std::u16string now = paragraph->GetPlainText();
    const auto [start, end] = CountSameEnds(words.text, now);
    const int size = static_cast<int>(words.text.size());
    const int longer_by = static_cast<int>(now.size()) - size;
    for (const HeldParagraph::Word& word : words.words) {
      CDocHandle at(document, *paragraph, 0);
      at.SkipToTextChar();
      at.MoveChars(word.begin < size - end ? std::min(word.begin, start) : word.begin + longer_by);
      places.emplace(word.number, at);
    }
  }
  return places;
}

AirMarksAside::AirMarksAside(CEngDoc& document) {
  // What is off the record stays that. Of text from before this day nobody knows what was.
  const CParagraph* const earlier_days =
      WasOnAirToday(document) ? FindLastOfEarlierDays(document) : &document.GetLastParagraph();
  bool is_earlier = earlier_days != nullptr;
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    marks_.emplace_back(at, at->air());
    is_earlier && !at->air().IsKnown() ? at->SetAirMarks({}) : at->EndAirLines();
    is_earlier &= at != earlier_days;
  }
}

AirMarksAside::~AirMarksAside() {
  for (auto& [paragraph, marks] : marks_) paragraph->SetAirMarks(std::move(marks));
}

}  // namespace quorvex
