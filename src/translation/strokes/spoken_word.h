#pragma once

#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "core/text/chars.h"

namespace quorvex {

/// A dictated word that no dictionary has, as running text: its strokes only hold capitals.
inline std::string WriteSpokenWord(std::string_view keys) {
  std::string word = ToLowerCase(KeysToStenoText(kTextLayout, keys));
  if (word == "i" || word.starts_with("i'")) word.front() = 'I';
  return word;
}

}  // namespace quorvex
