#include "windows/frame/virtual_keys.h"

#include <algorithm>
#include <iterator>

#include "core/text/code_page.h"
#include "settings/keys/played_keys.h"
#include "windows/frame/command_router.h"

namespace quorvex {
namespace {

struct KeyRow {
  std::uint16_t code;
  int key;             ///< Qt's code
  int with_shift;      ///< Qt's code when Shift is held; 0 if it is the same
  unsigned scan_code;  ///< the place on the keyboard; 0 if Qt's code is enough to tell the key
  const char* name;
};

constexpr KeyRow kKeys[] = {
    {0x08, Qt::Key_Backspace, 0, 0, "Backspace"},
    {0x09, Qt::Key_Tab, Qt::Key_Backtab, 0, "Tab"},
    {0x0C, Qt::Key_Clear, 0, 0, "Clear"},
    {0x0D, Qt::Key_Return, Qt::Key_Enter, 0, "Enter"},
    {vk::kShift, Qt::Key_Shift, 0, 0, "Shift"},
    {vk::kControl, Qt::Key_Control, 0, 0, "Ctrl"},
    {vk::kAlt, Qt::Key_Alt, 0, 0, "Alt"},
    {0x13, Qt::Key_Pause, 0, 0, "Pause"},
    {0x14, Qt::Key_CapsLock, 0, 0, "Caps lock"},
    {0x1B, Qt::Key_Escape, 0, 0, "Esc"},
    {vk::kSpace, Qt::Key_Space, 0, 0, "Space"},
    {0x21, Qt::Key_PageUp, 0, 0, "PgUp"},
    {0x22, Qt::Key_PageDown, 0, 0, "PgDn"},
    {0x23, Qt::Key_End, 0, 0, "End"},
    {0x24, Qt::Key_Home, 0, 0, "Home"},
    {0x25, Qt::Key_Left, 0, 0, "Left"},
    {0x26, Qt::Key_Up, 0, 0, "Up"},
    {0x27, Qt::Key_Right, 0, 0, "Right"},
    {0x28, Qt::Key_Down, 0, 0, "Down"},
    {0x2C, Qt::Key_Print, 0, 0, "Print screen"},
    {0x2D, Qt::Key_Insert, 0, 0, "Ins"},
    {0x2E, Qt::Key_Delete, 0, 0, "Del"},
    {0x2F, Qt::Key_Help, 0, 0, "Help"},
    {0x5B, Qt::Key_Super_L, 0, 0, "Left logo"},
    {0x5C, Qt::Key_Super_R, 0, 0, "Right logo"},
    {0x5D, Qt::Key_Menu, 0, 0, "Menu"},
    {0x90, Qt::Key_NumLock, 0, 0, "Num lock"},
    {0x91, Qt::Key_ScrollLock, 0, 0, "Scroll lock"},
    {0xAD, Qt::Key_VolumeMute, 0, 0, "Mute"},
    {0xAE, Qt::Key_VolumeDown, 0, 0, "Volume down"},
    {0xAF, Qt::Key_VolumeUp, 0, 0, "Volume up"},
    {0xB0, Qt::Key_MediaNext, 0, 0, "Next track"},
    {0xB1, Qt::Key_MediaPrevious, 0, 0, "Previous track"},
    {0xB2, Qt::Key_MediaStop, 0, 0, "Stop"},
    {0xB3, Qt::Key_MediaPlay, Qt::Key_MediaTogglePlayPause, 0, "Play"},
    {0xBA, Qt::Key_Semicolon, Qt::Key_Colon, 47, ";"},
    {0xBB, Qt::Key_Equal, Qt::Key_Plus, 21, "="},
    {0xBC, Qt::Key_Comma, Qt::Key_Less, 59, ","},
    {0xBD, Qt::Key_Minus, Qt::Key_Underscore, 20, "-"},
    {0xBE, Qt::Key_Period, Qt::Key_Greater, 60, "."},
    {0xBF, Qt::Key_Slash, Qt::Key_Question, 61, "/"},
    {0xC0, Qt::Key_QuoteLeft, Qt::Key_AsciiTilde, 49, "`"},
    {0xDB, Qt::Key_BracketLeft, Qt::Key_BraceLeft, 34, "["},
    {0xDC, Qt::Key_Backslash, Qt::Key_Bar, 51, "\\"},
    {0xDD, Qt::Key_BracketRight, Qt::Key_BraceRight, 35, "]"},
    {0xDE, Qt::Key_Apostrophe, Qt::Key_QuoteDbl, 48, "'"},
};

constexpr KeyRow kKeypad[] = {
    {0x6A, Qt::Key_Asterisk, 0, 0, "Num*"}, {0x6B, Qt::Key_Plus, 0, 0, "Num+"},
    {0x6D, Qt::Key_Minus, 0, 0, "Num-"},    {0x6E, Qt::Key_Period, Qt::Key_Comma, 0, "Num."},
    {0x6F, Qt::Key_Slash, 0, 0, "Num/"},
};

// The scan codes of the rows of letters. They are used for keyboards that type no Latin letters.
constexpr struct {
  unsigned first;
  const char* letters;
} kLetterRows[] = {{24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};

constexpr unsigned kDigitRow = 10;  // scan code of the key 1; then come 2 to 9 and 0
constexpr const char* kShiftedDigits = ")!@#$%^&*(";

template <typename Rows, typename Test>
const KeyRow* FindRow(const Rows& rows, Test test) {
  const auto found = std::find_if(std::begin(rows), std::end(rows), test);
  return found == std::end(rows) ? nullptr : &*found;
}

std::uint16_t KeypadKey(int key) {
  if (key >= Qt::Key_0 && key <= Qt::Key_9)
    return static_cast<std::uint16_t>(0x60 + key - Qt::Key_0);
  const KeyRow* row = FindRow(kKeypad, [&](const KeyRow& row) {
    return row.key == key || (row.with_shift != 0 && row.with_shift == key);
  });
  return row ? row->code : 0;
}

/// The virtual-key code of a digit. Digits are on the same keys everywhere, but some countries need
/// Shift for them, so the scan code tells more than the character.
std::uint16_t DigitKey(int key, unsigned scan_code) {
  if (scan_code >= kDigitRow && scan_code < kDigitRow + 10) {
    return static_cast<std::uint16_t>('0' + (scan_code - kDigitRow + 1) % 10);
  }
  if (scan_code != 0) return 0;
  if (key >= Qt::Key_0 && key <= Qt::Key_9) return static_cast<std::uint16_t>(key);
  for (int digit = 0; digit < 10; ++digit) {
    if (kShiftedDigits[digit] == key) return static_cast<std::uint16_t>('0' + digit);
  }
  return 0;
}

std::uint16_t KeyAtPlace(unsigned scan_code) {
  if (scan_code == 0) return 0;
  for (const auto& row : kLetterRows) {
    const std::string_view letters = row.letters;
    if (scan_code >= row.first && scan_code < row.first + letters.size()) {
      return static_cast<std::uint16_t>(letters[scan_code - row.first]);
    }
  }
  const KeyRow* row = FindRow(kKeys, [&](const KeyRow& row) { return row.scan_code == scan_code; });
  return row ? row->code : 0;
}

/// The mark that a key types only with Shift or AltGr, though US keyboards need neither for it.
/// None for "=", since its key is that of a digit, and "+" does the same.
const KeyRow* FindModifiedMark(const QKeyEvent& event, bool has_alt_gr) {
  const bool is_modified = has_alt_gr || event.modifiers() & Qt::ShiftModifier;
  const bool is_on_keypad = event.modifiers() & Qt::KeypadModifier;
  if (!is_modified || is_on_keypad || event.nativeScanCode() == 0) return nullptr;
  if (event.key() == Qt::Key_Equal) return nullptr;
  return FindRow(kKeys,
                 [&](const KeyRow& row) { return row.scan_code != 0 && row.key == event.key(); });
}

}  // namespace

std::uint16_t VirtualKeyOf(const QKeyEvent& event) {
  const int key = event.key();
  if (event.modifiers() & Qt::KeypadModifier) {
    if (const std::uint16_t code = KeypadKey(key)) return code;
  }
  if (key >= Qt::Key_A && key <= Qt::Key_Z) return static_cast<std::uint16_t>(key);
  if (key >= Qt::Key_F1 && key <= Qt::Key_F24) {
    return static_cast<std::uint16_t>(0x70 + key - Qt::Key_F1);
  }
  const unsigned scan_code = event.nativeScanCode();
  if (const std::uint16_t digit = DigitKey(key, scan_code)) return digit;
  if (const KeyRow* row = FindRow(kKeys, [&](const KeyRow& row) { return row.key == key; })) {
    return row->code;
  }
  const KeyRow* shifted = FindRow(
      kKeys, [&](const KeyRow& row) { return row.with_shift != 0 && row.with_shift == key; });
  return shifted ? shifted->code : KeyAtPlace(scan_code);
}

Accelerator AcceleratorOf(const QKeyEvent& event) {
  Accelerator entry;
  entry.key = VirtualKeyOf(event);
  bool has_shift = event.modifiers() & Qt::ShiftModifier;
  // Commands are named after marks: "Ctrl+/" has to work also where "/" is Shift+7.
  constexpr quint32 kAltGr = 0x80;
  const bool has_alt_gr = event.nativeModifiers() & kAltGr;
  if (const KeyRow* const mark = FindModifiedMark(event, has_alt_gr)) {
    entry.key = mark->code;
    has_shift = has_shift && has_alt_gr;
  }
  if (has_shift) entry.flags |= Accelerator::kShift;
  if (event.modifiers() & Qt::ControlModifier) entry.flags |= Accelerator::kCtrl;
  if (event.modifiers() & Qt::AltModifier) entry.flags |= Accelerator::kAlt;
  return entry;
}

QKeyCombination ToQtKey(const Accelerator& entry) {
  Qt::KeyboardModifiers modifiers;
  if (entry.flags & Accelerator::kShift) modifiers |= Qt::ShiftModifier;
  if (entry.flags & Accelerator::kCtrl) modifiers |= Qt::ControlModifier;
  if (entry.flags & Accelerator::kAlt) modifiers |= Qt::AltModifier;

  const int code = entry.key;
  const auto with = [&](int key) { return QKeyCombination(modifiers, static_cast<Qt::Key>(key)); };
  if ((code >= '0' && code <= '9') || (code >= 'A' && code <= 'Z')) return with(code);
  if (code >= 0x70 && code <= 0x87) return with(Qt::Key_F1 + code - 0x70);
  if (code >= 0x60 && code <= 0x69) {
    modifiers |= Qt::KeypadModifier;
    return with(Qt::Key_0 + code - 0x60);
  }
  const auto has_code = [&](const KeyRow& row) { return row.code == code; };
  if (const KeyRow* row = FindRow(kKeypad, has_code)) {
    modifiers |= Qt::KeypadModifier;
    return with(row->key);
  }
  const KeyRow* row = FindRow(kKeys, has_code);
  return with(row ? row->key : Qt::Key_unknown);
}

char16_t CharacterOfKey(const Accelerator& key) {
  const int code = ToQtKey(key).key();
  const bool is_printable = code >= Qt::Key_Space && code <= Qt::Key_AsciiTilde;
  if (!is_printable || (key.flags & (Accelerator::kCtrl | Accelerator::kAlt))) return 0;
  if ((key.flags & Accelerator::kShift) == 0) return QChar(code).toLower().unicode();
  if (key.key >= '0' && key.key <= '9') return static_cast<char16_t>(kShiftedDigits[key.key - '0']);
  const KeyRow* row = FindRow(kKeys, [&](const KeyRow& row) { return row.code == key.key; });
  return static_cast<char16_t>(row && row->with_shift != 0 ? row->with_shift : code);
}

Accelerator KeyOfCharacter(char16_t character) {
  constexpr std::uint16_t kLastKey = 0xDE;
  for (Accelerator key{.key = vk::kSpace}; key.key <= kLastKey; ++key.key) {
    if (ToQtKey(key).keyboardModifiers() & Qt::KeypadModifier) continue;
    Accelerator shifted = key;
    shifted.flags |= Accelerator::kShift;
    if (CharacterOfKey(key) == character) return key;
    if (CharacterOfKey(shifted) == character) return shifted;
  }
  return {};
}

QString FormatShortcutKey(int flags, int key) {
  if (flags & MacroKey::kCommand) return "Cmd: " + CommandPrompt(key);
  if (flags & kCharacterKeystroke) return QChar(ByteToWide(static_cast<unsigned char>(key)));
  QString text;
  if (flags & Accelerator::kCtrl) text += "Ctrl+";
  if (flags & Accelerator::kShift) text += "Shift+";
  if (flags & Accelerator::kAlt) text += "Alt+";

  const auto has_code = [&](const KeyRow& row) { return row.code == key; };
  if (key == 0) return text + "[  ]";
  if ((key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z')) return text + QChar(key);
  if (key >= 0x70 && key <= 0x87) return text + "F" + QString::number(key - 0x70 + 1);
  if (key >= 0x60 && key <= 0x69) return text + "Num" + QString::number(key - 0x60);
  if (const KeyRow* row = FindRow(kKeypad, has_code)) return text + row->name;
  if (const KeyRow* row = FindRow(kKeys, has_code)) return text + row->name;
  return text + "Key " + QString::number(key);
}

}  // namespace quorvex
