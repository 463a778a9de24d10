#pragma once

#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

// Two signals that speech recognition puts among the dictated words. They use characters that
// nobody can say.

/// Takes back the word before the signal.
inline constexpr std::string_view kSpokenWithdrawal = "*";
/// The speaker has paused: the words so far are written without waiting for a longer entry.
inline constexpr std::string_view kSpokenPause = "^";

inline bool IsSpokenSignal(const StenoStroke& stroke, std::string_view signal) {
  return stroke.layout == kTextLayout &&
         stroke.keys == KeysAt(EncodeStenoText(kTextLayout, signal), 0);
}

}  // namespace quorvex
