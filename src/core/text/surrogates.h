#pragma once

#include <string_view>

namespace quorvex {

// The two halves of a character beyond the first 65,536, such as an emoji, which takes two 16-bit
// units.

constexpr bool IsHighSurrogate(char16_t c) { return c >= 0xD800 && c <= 0xDBFF; }
constexpr bool IsLowSurrogate(char16_t c) { return c >= 0xDC00 && c <= 0xDFFF; }

/// Whether the unit at the index is the second half of the character that the unit before it
/// begins.
constexpr bool IsSecondHalf(std::u16string_view text, std::size_t index) {
  return index > 0 && index < text.size() && IsLowSurrogate(text[index]) &&
         IsHighSurrogate(text[index - 1]);
}

/// The number of characters in the text. A cursor takes as many steps through it.
constexpr int CountCharacters(std::u16string_view text) {
  int count = 0;
  for (std::size_t i = 0; i < text.size(); ++i) count += IsSecondHalf(text, i) ? 0 : 1;
  return count;
}

}  // namespace quorvex
