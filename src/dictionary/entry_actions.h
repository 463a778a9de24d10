#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "settings/keys/macro_names.h"

namespace quorvex {

// What entries do that write no words of their own. The translator reads all other commands.

/// Whether it is "{DELETE}", which takes back the stroke before it.
constexpr bool IsDeleteCommand(std::string_view text) { return text == "{DELETE}"; }
/// Whether it is "{M:name}", which runs a macro.
constexpr bool IsMacroCommand(std::string_view text) { return text.starts_with(kMacroReference); }
/// Whether the entry is carried out at once: never held back for a longer entry, never guessed.
constexpr bool ActsAtOnce(std::string_view text) {
  return IsDeleteCommand(text) || text == "{FLUSH}" || text == "{SCRIPT}" || text == "{BLANK}";
}

/// What begins the command that names a speaker.
inline constexpr std::string_view kSpeakerCommand = "{S:";

/// "MR. SMITH" for an entry that begins with "{S:MR.~SMITH}", in capitals or small letters.
std::optional<std::string> ReadSpeakerName(std::string_view text);
/// As lists of speakers have it: without the marks that keep its words together.
std::string PlainSpeakerName(std::string_view name);

}  // namespace quorvex
