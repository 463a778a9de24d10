#pragma once

#include <QKeyEvent>
#include <QString>
#include <cstdint>

#include "settings/keys/key_tables.h"

namespace quorvex {

// Key tables and macros of user files name keys by Windows virtual-key codes, which say what is
// printed on a key. Qt says what the key types, with Shift in it.

namespace vk {
inline constexpr std::uint16_t kShift = 0x10;
inline constexpr std::uint16_t kControl = 0x11;
inline constexpr std::uint16_t kAlt = 0x12;
inline constexpr std::uint16_t kSpace = 0x20;
}  // namespace vk

/// The code of the key that was pressed or released; 0 for a key that has none.
std::uint16_t VirtualKeyOf(const QKeyEvent& event);
/// The same with the modifiers of a key table's entry.
Accelerator AcceleratorOf(const QKeyEvent& event);

/// What Qt calls the key; Key_unknown for a code without one.
QKeyCombination ToQtKey(const Accelerator& entry);

/// What the key types on a US keyboard; 0 for none, and with Ctrl or Alt.
char16_t CharacterOfKey(const Accelerator& key);
/// The other way round; the key is 0 for a character that such a keyboard lacks.
Accelerator KeyOfCharacter(char16_t character);

/// "Ctrl+Shift+F5", as menus and lists show it. Of a macro's keystroke that is a command
/// (MacroKey::kCommand) "Cmd: " and what it does.
QString FormatShortcutKey(int flags, int key);

}  // namespace quorvex
