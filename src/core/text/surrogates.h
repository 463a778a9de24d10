#pragma once

#include <string_view>

namespace quorvex {

// A character beyond the first 65,536, such as an emoji, takes two 16-bit units.

constexpr bool IsHighSurrogate(char16_t c) { return c >= 0xD800 && c <= 0xDBFF; }
constexpr bool IsLowSurrogate(char16_t c) { return c >= 0xDC00 && c <= 0xDFFF; }

/// Whether the unit at the index only completes the one before it.
constexpr bool IsSecondHalf(std::u16string_view text, std::size_t index) {
  return index > 0 && index < text.size() && IsLowSurrogate(text[index]) &&
         IsHighSurrogate(text[index - 1]);
}

/// The steps that a cursor takes through the text.
constexpr int CountCharacters(std::u16string_view text) {
  int count = 0;
  for (std::size_t i = 0; i < text.size(); ++i) count += IsSecondHalf(text, i) ? 0 : 1;
  return count;
}

}  // namespace quorvex
