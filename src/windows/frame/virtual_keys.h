#pragma once

#include <QKeyEvent>
#include <QString>
#include <cstdint>

#include "settings/keys/key_tables.h"

namespace quorvex {

// Key tables and macros in user files name keys by Windows virtual-key codes. These stand for the
// key itself, whereas Qt's codes stand for what it types and so depend on Shift.

namespace vk {
inline constexpr std::uint16_t kShift = 0x10;
inline constexpr std::uint16_t kControl = 0x11;
inline constexpr std::uint16_t kAlt = 0x12;
inline constexpr std::uint16_t kSpace = 0x20;
}  // namespace vk

/// The virtual-key code of the key in this event; 0 if it has none.
std::uint16_t VirtualKeyOf(const QKeyEvent& event);
/// The key with its modifiers, as an entry of a key table has them.
Accelerator AcceleratorOf(const QKeyEvent& event);

/// Qt's code for a key; Key_unknown if Qt has none.
QKeyCombination ToQtKey(const Accelerator& entry);

/// The character that the key types on a US keyboard. 0 if it types none, or when Ctrl or Alt is
/// held.
char16_t CharacterOfKey(const Accelerator& key);
/// The key that types this character on a US keyboard. Its code is 0 if there is none.
Accelerator KeyOfCharacter(char16_t character);

/// The name of a key as menus and lists show it: "Ctrl+Shift+F5". If the keystroke of a macro is a
/// command (MacroKey::kCommand), it is "Cmd: " and the command's name.
QString FormatShortcutKey(int flags, int key);

}  // namespace quorvex
