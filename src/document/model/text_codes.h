#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// The text of a paragraph carries small codes between its letters. A unit below 8 begins a code,
// the units 8 to 15 after it are the octal digits of its value, the lowest first; no digits mean 0.
// Units from 16 on are text: a few layout characters, then letters.

inline constexpr char16_t kStrokesCode = 1;  ///< a translation begins; value: its number of strokes
inline constexpr char16_t kFontCode = 2;  ///< the font changes; value: its number, 0: the format's
inline constexpr char16_t kTypeCode = 3;  ///< the kind of text changes; value: a TextRunType
inline constexpr char16_t kNumberCode = 4;  ///< has a value, but no effect on the text

inline constexpr char16_t kLockSpace = 16;
inline constexpr char kTieSpace = kLockSpace;  ///< the same character in code-page text
inline constexpr char16_t kTab = 17;
inline constexpr char16_t kCenterTab = 18;
inline constexpr char16_t kRightTab = 19;
inline constexpr char16_t kNunTab = 20;
inline constexpr char16_t kLiteralOn = 21;
inline constexpr char16_t kLiteralOff = 22;

/// The kind of a stretch of text, which lasts until the next type code. A paragraph begins with
/// plain text.
enum TextRunType : int {
  kPlainText = 0,
  kUntranslated = 1,
  kConflict = 2,      ///< has its alternatives side by side
  kUserSelected = 3,  ///< a conflict that the user has decided
  kAutoSelected = 4,  ///< a conflict that the program has decided
  kTypedText = 5,
  kEditedText = 6,  ///< typed at an edit station
  kAutoText = 7,    ///< punctuation that the program added
  kFieldText = 8,   ///< a blank of a form, begins with "{"
  kRedactedText = 9,
};

/// Whether somebody has typed text of this kind.
constexpr bool IsTypedText(int type) { return type == kTypedText || type == kEditedText; }
/// Whether strokes have written it.
constexpr bool IsStrokeText(int type) { return !IsTypedText(type) && type != kAutoText; }

constexpr bool IsCodeStart(char16_t unit) { return unit < 8; }
constexpr bool IsCodeDigit(char16_t unit) { return unit >= 8 && unit < 16; }
constexpr bool IsText(char16_t unit) { return unit >= 16; }
constexpr bool IsTab(char16_t unit) { return unit >= kTab && unit <= kNunTab; }
/// Whether the unit is one of the marks around text whose letters have to stay as they are.
constexpr bool IsLiteralMark(char16_t unit) { return unit == kLiteralOn || unit == kLiteralOff; }

struct TextCode {
  char16_t code = kTypeCode;
  int value = 0;
  int length = 1;  ///< in units, with the digits
};

/// The code that begins at the index. A unit 0 reads as a type code back to plain text.
TextCode ReadCode(std::u16string_view text, std::size_t index);
std::u16string EncodeCode(char16_t code, int value);

}  // namespace quorvex
