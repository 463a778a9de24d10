#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "core/text/chars.h"

namespace quorvex {

/// In the last byte of a stroke that holds text: its word goes on with the next stroke.
inline constexpr std::uint8_t kWordGoesOn = 0x02;

/// How many of the strokes hold the first word.
inline int CountStrokesOfWord(std::string_view keys) {
  int count = 1;
  while (keys.size() > count * kKeyBytes && (keys[count * kKeyBytes - 1] & kWordGoesOn)) ++count;
  return count;
}

/// A dictated word that no dictionary has, as running text: its strokes only hold capitals.
inline std::string WriteSpokenWord(std::string_view keys) {
  std::string word = ToLowerCase(KeysToStenoText(kTextLayout, keys));
  if (word == "i" || word.starts_with("i'")) word.front() = 'I';
  return word;
}

}  // namespace quorvex
