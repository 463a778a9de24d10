#pragma once

#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

class CDixDoc;
class CUserSet;
struct TranslationSettings;

/// What strokes stand for.
enum class StrokeMode : int {
  kNormal = 0,
  kKeys = 1,        ///< keys for the window that has the focus, letter by letter
  kCorrection = 2,  ///< whole entries for that window
  kSpelling = 3,    ///< letters that join
  kStitching = 4,   ///< letters with hyphens between them
};

/// Whether strokes go as keys to the window with the focus.
constexpr bool IsForTyping(StrokeMode mode) {
  return mode == StrokeMode::kKeys || mode == StrokeMode::kCorrection;
}

constexpr bool IsForSpelling(StrokeMode mode) {
  return mode == StrokeMode::kSpelling || mode == StrokeMode::kStitching;
}

/// The mode after a stroke. It only changes with the strokes that the user has set for modes.
StrokeMode GetModeBehind(const std::string& stroke, StrokeMode before,
                         const TranslationSettings& settings);

/// Begins a text that is typed into the window with the focus, not written into the transcript.
inline constexpr std::string_view kTypedKeysMark = "\x0B\x13";
/// What the delete stroke stands for while strokes are typed into a window.
inline constexpr std::string_view kBackspaceMacro = "{M:K:BACKSPACE}";

/// The entry that one stroke gives in any mode except kNormal and kCorrection. `key_mode` is the
/// dictionary of keyboard commands, or none.
std::string TranslateInStrokeMode(StrokeMode mode, const StenoStroke& stroke, const CUserSet& user,
                                  CDixDoc* key_mode);
/// What an entry's text becomes in correction mode.
std::string TranslateForCorrection(std::string text);

}  // namespace quorvex
