#include "document/model/air_marks.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

bool BelongsToWord(char16_t character) {
  return IsLetter(character) || IsDigitChar(character) || IsApostrophe(character) ||
         character == u'-';
}

}  // namespace

AirMarks::AirMarks(std::u16string_view lengths, std::u16string_view text)
    : marks_(text.size(), AirMark::kOffAir) {
  if (lengths.empty()) return;
  std::size_t at = 0;
  AirMark mark = AirMark::kOnAirBefore;
  for (const std::u16string& length : SplitString(lengths, u' ')) {
    for (int left = WStringToInt(length); left > 0 && at < text.size(); ++at) {
      marks_[at] = mark;
      if (IsText(text[at])) --left;
    }
    mark = mark == AirMark::kOffAir ? AirMark::kOnAirBefore : AirMark::kOffAir;
  }
  was_begun_ = true;
  if (Describe(text) != lengths) *this = AirMarks({}, text);
}

std::u16string AirMarks::Describe(std::u16string_view text) const {
  if (!IsKnown()) return {};
  std::u16string lengths;
  int length = 0;
  bool is_on = true;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (!IsText(text[i])) continue;
    if (IsKnownAt(static_cast<int>(i)) != is_on) {
      lengths += IntToWideText(std::exchange(length, 0)) + u' ';
      is_on = !is_on;
    }
    ++length;
  }
  return lengths + IntToWideText(length);
}

void AirMarks::EndLines(int from, int end) {
  for (int i = from; i < std::min(end, static_cast<int>(marks_.size())); ++i) {
    AirMark& mark = marks_[static_cast<std::size_t>(i)];
    if (mark == AirMark::kOnAir) mark = AirMark::kOnAirBefore;
  }
  was_begun_ |= has_begun_;
  has_begun_ = std::ranges::find(marks_, AirMark::kOnAir) != marks_.end();
}

void AirMarks::Replace(int index, int erased, std::u16string_view inserted, AirMark mark) {
  if (std::ranges::none_of(inserted, IsText)) mark = AirMark::kUnknown;
  const auto at = static_cast<std::size_t>(index);
  if (at >= marks_.size()) {
    if (mark == AirMark::kUnknown) return;
    marks_.resize(at, AirMark::kUnknown);
  }
  const auto from = marks_.begin() + index;
  const auto rest = marks_.end() - from;
  marks_.insert(marks_.erase(from, from + std::min<std::ptrdiff_t>(erased, rest)), inserted.size(),
                mark);
  has_begun_ |= mark == AirMark::kOnAir;
  was_begun_ |= mark == AirMark::kOnAirBefore;
}

void AirMarks::ReplaceLive(const CodedText& text, int index, int erased,
                           std::u16string_view inserted, AirMark mark) {
  const int before = text.PreviousText(index);
  const bool ends_text = std::ranges::none_of(
      inserted, [](char16_t c) { return IsLetter(c) || IsDigitChar(c) || c > 0xFF; });
  const bool goes_on = before != -1 && !inserted.empty() && BelongsToWord(text.At(before)) &&
                       BelongsToWord(inserted.front());
  if (before != -1 && ends_text && At(before) != AirMark::kUnknown) {
    mark = std::min(At(before), AirMark::kOnAir);
  }
  if (goes_on && At(before) == AirMark::kOffAir) mark = AirMark::kOffAir;
  Replace(index, erased, inserted, mark);
}

void AirMarks::ReplaceEdited(const CodedText& text, int index, int erased,
                             std::u16string_view inserted, AirMark mark, bool is_live_end) {
  const int place = text.BackOverCodes(index);
  const bool goes_behind = is_live_end && text.SkipCodes(index + erased) >= text.size();
  const int erased_at = std::exchange(erased_at_, -1);
  if (std::ranges::none_of(inserted, IsText)) {
    erased_at_ = erased > 0 ? place : erased_at;
    if (erased > 0) erased_ = OfRange(text, index, erased);
  } else if (erased > 0) {
    mark = OfRange(text, index, erased);
  } else if (place == erased_at) {
    mark = erased_;
  } else if (!goes_behind) {
    mark = OfEdit(text, index, inserted, mark);
  }
  Replace(index, erased, inserted, mark);
}

void AirMarks::Take(const AirMarks& from, int index, int count, int to) {
  if ((from.marks_.empty() && marks_.empty()) || count <= 0) return;
  marks_.resize(std::max(marks_.size(), static_cast<std::size_t>(to + count)));
  for (int i = 0; i < count; ++i) {
    const AirMark mark = from.At(index + i);
    marks_[static_cast<std::size_t>(to + i)] = mark;
    has_begun_ |= mark == AirMark::kOnAir;
    was_begun_ |= mark == AirMark::kOnAirBefore;
  }
}

void AirMarks::Cut(int length) {
  marks_.resize(std::min(marks_.size(), static_cast<std::size_t>(length)));
}

void AirMarks::PassOn(const CodedText& text, int old, int old_end, int by, int by_end) {
  if (text.SkipCodes(old) >= old_end || by >= by_end) return;
  const AirMark mark = OfRange(text, old, old_end - old);
  marks_.resize(std::max(marks_.size(), static_cast<std::size_t>(by_end)));
  for (int i = by; i < by_end; ++i) {
    if (text.IsTextAt(i)) marks_[static_cast<std::size_t>(i)] = mark;
  }
}

AirMark AirMarks::OfRange(const CodedText& text, int index, int count) const {
  AirMark mark = AirMark::kOnAir;
  for (int i = index; i < index + count; ++i) {
    if (!text.IsTextAt(i) || mark == AirMark::kOffAir) continue;
    if (At(i) != AirMark::kOnAir) mark = At(i);
  }
  return mark;
}

AirMark AirMarks::OfEdit(const CodedText& text, int index, std::u16string_view inserted,
                         AirMark mark) const {
  const int before = text.PreviousText(index);
  const int behind = text.SkipCodes(index);
  const bool is_one_word = std::ranges::all_of(inserted, BelongsToWord);
  if (is_one_word && before != -1 && BelongsToWord(text.At(before))) return At(before);
  int neighbour = before;
  while (neighbour != -1 && text.At(neighbour) == u' ') neighbour = text.PreviousText(neighbour);
  if (neighbour == -1) neighbour = behind;
  const bool is_among_hidden = neighbour < text.size() && At(neighbour) == AirMark::kOffAir;
  return is_among_hidden ? AirMark::kOffAir : mark;
}

}  // namespace quorvex
