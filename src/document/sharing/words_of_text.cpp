#include "document/sharing/words_of_text.h"

#include <algorithm>
#include <cstdint>

#include "core/text/chars.h"
#include "document/model/text_codes.h"

namespace quorvex {

WordsOfText::WordsOfText(std::u16string_view with_codes, LetterIds ids)
    : text(with_codes), ids_(std::move(ids)) {
  for (int i = 0; i < std::ssize(text); ++i) {
    if (!IsText(text[i])) continue;
    if (letters.empty() || !Continues(letters.back(), text[i])) starts_.push_back(CountLetters());
    letters += text[i];
    places_.push_back(i);
  }
  starts_.push_back(CountLetters());
}

bool WordsOfText::Continues(char16_t first, char16_t second) {
  const auto is_in_word = [](char16_t c) { return IsWordChar(c) || (c & 0xF800) == 0xD800; };
  return is_in_word(first) && is_in_word(second);
}

int WordsOfText::FindWord(int letter) const {
  return static_cast<int>(std::ranges::upper_bound(starts_, letter) - starts_.begin()) - 1;
}

TextStretch WordsOfText::TrimToWords(TextStretch of_letters) const {
  auto& [start, end] = of_letters;
  while (start < end && !IsWordChar(letters[start])) ++start;
  while (start < end && !IsWordChar(letters[end - 1])) --end;
  return of_letters;
}

int WordsOfText::CountLettersBefore(int index) const {
  return static_cast<int>(std::ranges::lower_bound(places_, index) - places_.begin());
}

std::vector<bool> ListRedacted(std::u16string_view text) {
  std::vector<bool> redacted;
  bool is_redacted = false;
  for (int i = 0; i < std::ssize(text);) {
    if (IsText(text[i])) {
      redacted.push_back(is_redacted);
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text, i);
    if (code.code == kTypeCode) is_redacted = code.value == kRedactedText;
    i += code.length;
  }
  return redacted;
}

int FindEndOfAddition(const CodedText& text, int letter, int next) {
  for (int i = text.NextText(letter); i < text.size() && i != next; i = text.NextText(i)) {
    if (!WordsOfText::Continues(text.At(letter), text.At(i))) break;
    letter = i;
  }
  return letter;
}

bool HasWord(std::u16string_view letters) {
  return std::ranges::any_of(letters, [](char16_t c) { return IsWordChar(c); });
}

CommonEnds::CommonEnds(const WordsOfText& first, const WordsOfText& second) {
  const int most = std::min(first.count(), second.count());
  while (start < most && first.IsSame(start, second, start)) ++start;
  while (end < most - start &&
         first.IsSame(first.count() - 1 - end, second, second.count() - 1 - end)) {
    ++end;
  }
}

std::vector<int> MatchWords(const WordsOfText& base, const WordsOfText& own) {
  constexpr std::int64_t kMostPairs = 100'000;
  const CommonEnds frame(base, own);
  std::vector<int> matches(base.count(), -1);
  for (int i = 0; i < frame.start; ++i) matches[i] = i;
  for (int i = 1; i <= frame.end; ++i) matches[base.count() - i] = own.count() - i;

  const int rows = base.count() - frame.start - frame.end;
  const int columns = own.count() - frame.start - frame.end;
  if (std::int64_t{rows} * columns > kMostPairs) return matches;
  // The longest common subsequence of what is left. Words decide, however many blanks and marks
  // would fit otherwise.
  constexpr int kWord = 1000;
  std::vector<int> longest((rows + 1) * (columns + 1));
  const auto at = [&](int row, int column) -> int& {
    return longest[row * (columns + 1) + column];
  };
  const auto is_same = [&](int row, int column) {
    return base.IsSame(frame.start + row, own, frame.start + column);
  };
  for (int row = rows - 1; row >= 0; --row) {
    const int value = HasWord(base[frame.start + row]) ? kWord : 1;
    for (int column = columns - 1; column >= 0; --column) {
      at(row, column) = is_same(row, column) ? at(row + 1, column + 1) + value
                                             : std::max(at(row + 1, column), at(row, column + 1));
    }
  }
  for (int row = 0, column = 0; row < rows && column < columns;) {
    if (is_same(row, column)) {
      matches[frame.start + row++] = frame.start + column++;
    } else {
      at(row + 1, column) >= at(row, column + 1) ? ++row : ++column;
    }
  }
  return matches;
}

}  // namespace quorvex
