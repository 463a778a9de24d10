#pragma once

#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

// Two words of the text layout that nobody says: speech recognition puts them among the others.

/// Takes back the word before it.
inline constexpr std::string_view kSpokenWithdrawal = "*";
/// The speaker has paused: what has been said is written without waiting for a longer entry.
inline constexpr std::string_view kSpokenPause = "^";

inline bool IsSpokenSignal(const StenoStroke& stroke, std::string_view signal) {
  return stroke.layout == kTextLayout &&
         stroke.keys == KeysAt(EncodeStenoText(kTextLayout, signal), 0);
}

}  // namespace quorvex
