#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "settings/keys/macro_names.h"

namespace quorvex {

// Tells entries that act from those that write words: delete strokes, macros, speakers. All other
// commands are read by the translator.

/// Takes back the stroke before it.
inline constexpr std::string_view kDeleteCommand = "{DELETE}";
constexpr bool IsDeleteCommand(std::string_view text) { return text == kDeleteCommand; }
/// Whether the text begins with "{M:name}", which runs a macro.
constexpr bool IsMacroCommand(std::string_view text) { return text.starts_with(kMacroReference); }
/// Whether the entry takes effect at once: it never waits for a longer entry and is never guessed.
constexpr bool ActsAtOnce(std::string_view text) {
  return IsDeleteCommand(text) || text == "{FLUSH}" || text == "{SCRIPT}" || text == "{BLANK}";
}

/// The beginning of the command that names a speaker.
inline constexpr std::string_view kSpeakerCommand = "{S:";

/// The name in capitals, with ordinary or with locked blanks, when the text begins with
/// "{S:MR.~SMITH}"; else nothing.
std::optional<std::string> ReadSpeakerName(std::string_view text);
/// A speaker's name as lists show it, with blanks in place of the marks that keep its words
/// together.
std::string PlainSpeakerName(std::string_view name);

}  // namespace quorvex
