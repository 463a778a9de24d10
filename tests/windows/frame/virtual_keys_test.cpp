#include "windows/frame/virtual_keys.h"

#include <gtest/gtest.h>

#include "core/resources.h"
#include "settings/keys/standard_keys.h"

namespace quorvex {
namespace {

QKeyEvent Event(int key, Qt::KeyboardModifiers modifiers = {}, unsigned scan_code = 0) {
  return QKeyEvent(QEvent::KeyPress, key, modifiers, scan_code, 0, 0);
}

TEST(VirtualKeys, SayWhatIsPrintedOnTheKey) {
  const struct {
    const char* what;
    QKeyEvent event;
    int code;
  } cases[] = {
      {"a letter", Event(Qt::Key_Q), 'Q'},
      {"a digit", Event(Qt::Key_1), '1'},
      {"a digit with Shift", Event(Qt::Key_Exclam, Qt::ShiftModifier), '1'},
      {"a digit where it needs Shift", Event(Qt::Key_Ampersand, {}, 10), '1'},
      {"the zero on its place", Event(Qt::Key_Agrave, {}, 19), '0'},
      {"a digit of the keypad", Event(Qt::Key_7, Qt::KeypadModifier, 79), 0x67},
      {"the keypad without Num lock", Event(Qt::Key_Home, Qt::KeypadModifier, 79), 0x24},
      {"plus on the keypad", Event(Qt::Key_Plus, Qt::KeypadModifier), 0x6B},
      {"plus above equals", Event(Qt::Key_Plus, Qt::ShiftModifier), 0xBB},
      {"Enter of the keypad", Event(Qt::Key_Enter, Qt::KeypadModifier), 0x0D},
      {"Tab with Shift", Event(Qt::Key_Backtab, Qt::ShiftModifier), 0x09},
      {"a letter of another alphabet", Event(0x0444, {}, 38), 'A'},
      {"the last function key", Event(Qt::Key_F24), 0x87},
      {"a key without a code", Event(Qt::Key_LaunchMail), 0},
  };
  for (const auto& c : cases) EXPECT_EQ(VirtualKeyOf(c.event), c.code) << c.what;
}

/// A command's key is what the user reads in the menus, on his own keyboard.
TEST(VirtualKeys, FindTheMarkThatACommandIsNamedAfter) {
  constexpr Qt::KeyboardModifiers kCtrl = Qt::ControlModifier;
  constexpr Qt::KeyboardModifiers kShifted = Qt::ControlModifier | Qt::ShiftModifier;
  constexpr unsigned kAltGr = 0x80;
  const struct {
    const char* layouts;
    int key;
    Qt::KeyboardModifiers modifiers;
    unsigned scan_code;
    unsigned native_modifiers;
    const char* name;
  } cases[] = {
      {"us gb pl", Qt::Key_Slash, kCtrl, 61, 0, "Ctrl+/"},
      {"de es it pt se no ch", Qt::Key_Slash, kShifted, 16, 0, "Ctrl+/"},
      {"fr", Qt::Key_Slash, kShifted, 60, 0, "Ctrl+/"},
      {"fr", Qt::Key_Period, kShifted, 59, 0, "Ctrl+."},
      {"de", Qt::Key_Apostrophe, kShifted, 51, 0, "Ctrl+'"},
      {"de ch", Qt::Key_Backslash, kCtrl, 20, kAltGr, "Ctrl+\\"},
      {"fr", Qt::Key_Backslash, kCtrl, 17, kAltGr, "Ctrl+\\"},
      {"us gb pl", Qt::Key_Bar, kShifted, 51, 0, "Ctrl+Shift+\\"},
      {"all but fr", Qt::Key_Underscore, kShifted, 61, 0, "Ctrl+Shift+-"},
      {"de es it pt se no", Qt::Key_Plus, kCtrl, 35, 0, "Ctrl+="},
      // The keys of digits are those of styles.
      {"de es it pt se no ch", Qt::Key_Equal, kShifted, 19, 0, "Ctrl+Shift+0"},
      {"de", Qt::Key_ParenLeft, kShifted, 17, 0, "Ctrl+Shift+8"},
      {"fr", Qt::Key_Minus, kCtrl, 15, 0, "Ctrl+6"},
      {"fr", Qt::Key_7, kShifted, 16, 0, "Ctrl+Shift+7"},
  };
  for (const auto& c : cases) {
    const Accelerator pressed = AcceleratorOf(
        QKeyEvent(QEvent::KeyPress, c.key, c.modifiers, c.scan_code, 0, c.native_modifiers));
    EXPECT_EQ(FormatShortcutKey(pressed.flags, pressed.key), c.name) << c.layouts;
  }
}

/// Every key that a command has must be found again when it is pressed.
TEST(VirtualKeys, LeadToQtAndBack) {
  for (const KeyTable table : {KeyTable::kStandard, KeyTable::kLetterkeys}) {
    for (const Accelerator& entry : StandardKeys(table)) {
      const QString name = FormatShortcutKey(entry.flags, entry.key);
      SCOPED_TRACE(name.toStdString());
      const QKeyCombination key = ToQtKey(entry);
      EXPECT_NE(key.key(), Qt::Key_unknown);
      const Accelerator pressed = AcceleratorOf(Event(key.key(), key.keyboardModifiers()));
      EXPECT_TRUE(pressed.SameKeys(entry)) << pressed.key;
      EXPECT_FALSE(name.contains("Key ")) << "has no name";
    }
  }
}

TEST(VirtualKeys, HaveNamesForMenus) {
  const int all = Accelerator::kShift | Accelerator::kCtrl | Accelerator::kAlt;
  EXPECT_EQ(FormatShortcutKey(Accelerator::kVirtualKey | all, 0x74), "Ctrl+Shift+Alt+F5");
  EXPECT_EQ(FormatShortcutKey(Accelerator::kVirtualKey, 0), "[  ]");
  EXPECT_EQ(FormatShortcutKey(MacroKey::kCommand, 32801), "Cmd: Open a text document");
}

}  // namespace
}  // namespace quorvex
