#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "settings/keys/key_tables.h"

namespace quorvex {

/// Flag of a macro's keystroke that stands for a character of the code page, since not every
/// keyboard has a key for it.
inline constexpr std::uint16_t kCharacterKeystroke = 0x40;

/// One step of a playback, which acts as if the user had typed it.
struct PlayedKey {
  enum class Kind : std::uint8_t { kKey, kCharacter, kCommand };

  Kind kind = Kind::kKey;
  std::uint16_t code = 0;      ///< a virtual key, a 16-bit unit of text or a command
  std::uint8_t modifiers = 0;  ///< of a key: Accelerator::kShift, kCtrl and kAlt

  bool operator==(const PlayedKey&) const = default;
};
using PlayedKeys = std::vector<PlayedKey>;

/// The keys that type a text. Letters are played as characters, so that they arrive whatever the
/// keyboard's layout; line ends, tabs and backspaces are played as keys.
PlayedKeys TextToKeyStrokes(std::u16string_view text);

bool HasVariables(const CMacro& macro);

/// What a macro plays. A command is played by its standard key if it has one, since that also works
/// in dialogs. The user is asked for each variable once; after Cancel there is nothing to play.
PlayedKeys KeysOfMacro(const CMacro& macro, const std::vector<Accelerator>& standard_keys);

}  // namespace quorvex
