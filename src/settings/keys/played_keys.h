#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "settings/keys/key_tables.h"

namespace quorvex {

/// The flag of a macro's keystroke that is a byte of the code page: a letter without a key of its
/// own on every keyboard.
inline constexpr std::uint16_t kCharacterKeystroke = 0x40;

/// One step of what is played as if the user typed it.
struct PlayedKey {
  enum class Kind : std::uint8_t { kKey, kCharacter, kCommand };

  Kind kind = Kind::kKey;
  std::uint16_t code = 0;      ///< a virtual key, a 16-bit unit of text or a command
  std::uint8_t modifiers = 0;  ///< of a key: Accelerator::kShift, kCtrl and kAlt

  bool operator==(const PlayedKey&) const = default;
};
using PlayedKeys = std::vector<PlayedKey>;

/// Characters stay characters, so that they arrive whatever the keyboard's layout. Line ends, tabs
/// and backspaces are their keys.
PlayedKeys TextToKeyStrokes(std::string_view text);

bool HasVariables(const CMacro& macro);

/// What a macro plays. A command is played by its standard key if it has one, since that also works
/// in dialogs. The user is asked for each variable once; after Cancel there is nothing to play.
PlayedKeys KeysOfMacro(const CMacro& macro, const std::vector<Accelerator>& standard_keys);

}  // namespace quorvex
