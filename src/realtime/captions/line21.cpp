#include "realtime/captions/line21.h"

#include <array>
#include <cstdint>

#include "realtime/output_event.h"

namespace quorvex {

namespace {

std::string Pair(int high, int low) { return {static_cast<char>(high), static_cast<char>(low)}; }

/// How one character of code page 1252 is sent.
struct Glyph {
  std::uint8_t character;
  /// The character of the basic set that is sent. In front of an extended character it is the one
  /// that older televisions show instead.
  char basic = '\0';
  std::uint8_t high = 0;  ///< the two bytes of a special or extended character
  std::uint8_t low = 0;
};

/// The characters that aren't sent as in ASCII. Those that captions lack are replaced by the one
/// that looks most like them.
constexpr Glyph kGlyphs[] = {
    {0x2A, ' ', 0x12, 0x28},   // *
    {0x5C, '/', 0x13, 0x2B},   // backslash
    {0x5E, ' ', 0x13, 0x2C},   // ^
    {0x5F, ' ', 0x13, 0x2D},   // _
    {0x60, '\'', 0x12, 0x26},  // `
    {0x7B, '(', 0x13, 0x29},   // {
    {0x7C, ' ', 0x13, 0x37},   // |
    {0x7D, ')', 0x13, 0x2A},   // }
    {0x7E, ' ', 0x13, 0x2F},   // ~
    {0x80, 'C'},               // €
    {0x82, ','},               // ‚
    {0x83, 'f'},               // ƒ
    {0x84, '"', 0x12, 0x2F},   // „
    {0x85, '.', 0x12, 0x2D},   // …
    {0x86, '+'},               // †
    {0x87, '+'},               // ‡
    {0x88, ' ', 0x13, 0x2C},   // ˆ
    {0x89, '%'},               // ‰
    {0x8A, 'S'},               // Š
    {0x8B, '<'},               // ‹
    {0x8C, 'E'},               // Œ
    {0x8E, 'Z'},               // Ž
    {0x91, '\'', 0x12, 0x26},  // ‘
    {0x92, '\'', 0x12, 0x29},  // ’
    {0x93, '"', 0x12, 0x2E},   // “
    {0x94, '"', 0x12, 0x2F},   // ”
    {0x95, '.', 0x12, 0x2D},   // •
    {0x96, '-', 0x12, 0x2A},   // –
    {0x97, '-', 0x12, 0x2A},   // —
    {0x98, ' ', 0x13, 0x2F},   // ˜
    {0x99, '\0', 0x11, 0x34},  // ™
    {0x9A, 'S'},               // š
    {0x9B, '>'},               // ›
    {0x9C, 'e'},               // œ
    {0x9E, 'z'},               // ž
    {0x9F, 'Y'},               // Ÿ
    {0xA0, '\0', 0x11, 0x39},  // no-break space
    {0xA1, '!', 0x12, 0x27},   // ¡
    {0xA2, '\0', 0x11, 0x35},  // ¢
    {0xA3, '\0', 0x11, 0x36},  // £
    {0xA4, 'o', 0x13, 0x36},   // ¤
    {0xA5, 'Y', 0x13, 0x35},   // ¥
    {0xA6, ' ', 0x13, 0x2E},   // ¦
    {0xA7, 'S'},               // §
    {0xA8, ':'},               // ¨
    {0xA9, 'C', 0x12, 0x2B},   // ©
    {0xAA, 'a'},               // ª
    {0xAB, '<', 0x12, 0x3E},   // «
    {0xAC, ' ', 0x13, 0x3D},   // ¬
    {0xAD, '-', 0x12, 0x2A},   // soft hyphen
    {0xAE, '\0', 0x11, 0x30},  // ®
    {0xAF, ' ', 0x13, 0x2D},   // ¯
    {0xB0, '\0', 0x11, 0x31},  // °
    {0xB1, '+'},               // ±
    {0xB2, '2'},               // ²
    {0xB3, '3'},               // ³
    {0xB4, '\'', 0x12, 0x29},  // ´
    {0xB5, 'u'},               // µ
    {0xB6, '\0', 0x11, 0x37},  // ¶
    {0xB7, '.', 0x12, 0x2D},   // ·
    {0xB8, ','},               // ¸
    {0xB9, '1'},               // ¹
    {0xBA, '\0', 0x11, 0x31},  // º
    {0xBB, '>', 0x12, 0x3F},   // »
    {0xBD, '\0', 0x11, 0x32},  // ½
    {0xBF, '\0', 0x11, 0x33},  // ¿
    {0xC0, 'A', 0x12, 0x30},   // À
    {0xC1, 'A', 0x12, 0x20},   // Á
    {0xC2, 'A', 0x12, 0x31},   // Â
    {0xC3, 'A', 0x13, 0x20},   // Ã
    {0xC4, 'A', 0x13, 0x30},   // Ä
    {0xC5, 'A', 0x13, 0x38},   // Å
    {0xC6, 'E'},               // Æ
    {0xC7, 'C', 0x12, 0x32},   // Ç
    {0xC8, 'E', 0x12, 0x33},   // È
    {0xC9, 'E', 0x12, 0x21},   // É
    {0xCA, 'E', 0x12, 0x34},   // Ê
    {0xCB, 'E', 0x12, 0x35},   // Ë
    {0xCC, 'I', 0x13, 0x23},   // Ì
    {0xCD, 'I', 0x13, 0x22},   // Í
    {0xCE, 'I', 0x12, 0x37},   // Î
    {0xCF, 'I', 0x12, 0x38},   // Ï
    {0xD0, 'D'},               // Ð
    {0xD1, '}'},               // Ñ
    {0xD2, 'O', 0x13, 0x25},   // Ò
    {0xD3, 'O', 0x12, 0x22},   // Ó
    {0xD4, 'O', 0x12, 0x3A},   // Ô
    {0xD5, 'O', 0x13, 0x27},   // Õ
    {0xD6, 'O', 0x13, 0x32},   // Ö
    {0xD7, 'x'},               // ×
    {0xD8, 'O', 0x13, 0x3A},   // Ø
    {0xD9, 'U', 0x12, 0x3B},   // Ù
    {0xDA, 'U', 0x12, 0x23},   // Ú
    {0xDB, 'U', 0x12, 0x3D},   // Û
    {0xDC, 'U', 0x12, 0x24},   // Ü
    {0xDD, 'Y'},               // Ý
    {0xDE, 'p'},               // Þ
    {0xDF, 'B', 0x13, 0x34},   // ß
    {0xE0, '\0', 0x11, 0x38},  // à
    {0xE1, '*'},               // á
    {0xE2, '\0', 0x11, 0x3B},  // â
    {0xE3, 'a', 0x13, 0x21},   // ã
    {0xE4, 'a', 0x13, 0x31},   // ä
    {0xE5, 'a', 0x13, 0x39},   // å
    {0xE6, 'e'},               // æ
    {0xE7, '{'},               // ç
    {0xE8, '\0', 0x11, 0x3A},  // è
    {0xE9, '\\'},              // é
    {0xEA, '\0', 0x11, 0x3C},  // ê
    {0xEB, 'e', 0x12, 0x36},   // ë
    {0xEC, 'i', 0x13, 0x24},   // ì
    {0xED, '^'},               // í
    {0xEE, '\0', 0x11, 0x3D},  // î
    {0xEF, 'i', 0x12, 0x39},   // ï
    {0xF0, 'd'},               // ð
    {0xF1, '~'},               // ñ
    {0xF2, 'o', 0x13, 0x26},   // ò
    {0xF3, '_'},               // ó
    {0xF4, '\0', 0x11, 0x3E},  // ô
    {0xF5, 'o', 0x13, 0x28},   // õ
    {0xF6, 'o', 0x13, 0x33},   // ö
    {0xF7, '|'},               // ÷
    {0xF8, 'o', 0x13, 0x3B},   // ø
    {0xF9, 'u', 0x12, 0x3C},   // ù
    {0xFA, '`'},               // ú
    {0xFB, '\0', 0x11, 0x3F},  // û
    {0xFC, 'u', 0x12, 0x25},   // ü
    {0xFD, 'y'},               // ý
    {0xFE, 'p'},               // þ
    {0xFF, 'y'},               // ÿ
};

/// The glyphs by character. Characters that are not sent at all have an empty one.
constexpr std::array<Glyph, 256> MakeGlyphTable() {
  std::array<Glyph, 256> table{};
  for (int c = 0x20; c < 0x80; ++c) table[c].basic = static_cast<char>(c);
  for (const Glyph& glyph : kGlyphs) table[glyph.character] = glyph;
  return table;
}
constexpr std::array<Glyph, 256> kGlyphTable = MakeGlyphTable();

constexpr char kQuarter = '\xBC';
constexpr char kThreeQuarters = '\xBE';

}  // namespace

std::string Line21Code(Line21Command command, bool second_field) {
  // Flashing is switched on alike in both fields.
  const bool second = second_field && command != Line21Command::kFlashOn;
  return Pair(second ? 0x15 : 0x14, static_cast<int>(command));
}

std::string Line21RollUp(int rows, bool second_field) {
  const auto command = rows == 2   ? Line21Command::kRollUp2
                       : rows == 3 ? Line21Command::kRollUp3
                                   : Line21Command::kRollUp4;
  return Line21Code(command, second_field);
}

std::string Line21Row(int row) {
  constexpr std::uint8_t kRows[15][2] = {{0x11, 0x40}, {0x11, 0x60}, {0x12, 0x40}, {0x12, 0x60},
                                         {0x15, 0x40}, {0x15, 0x60}, {0x16, 0x40}, {0x16, 0x60},
                                         {0x17, 0x40}, {0x17, 0x60}, {0x10, 0x40}, {0x13, 0x40},
                                         {0x13, 0x60}, {0x14, 0x40}, {0x14, 0x60}};
  const auto& address = kRows[row >= 1 && row <= 14 ? row - 1 : 14];
  return Pair(address[0], address[1]);
}

std::string Line21IndentedRow(int row, int steps) {
  std::string address = Line21Row(row);
  address[1] |= 0x10 | (steps * 2 & 0x0F);
  return address;
}

/// In the order of CaptionColor. Among colours of the text, the last one means italics.
constexpr std::uint8_t kColors[] = {0x20, 0x2A, 0x28, 0x22, 0x24, 0x26, 0x2C, 0x2E};

std::string Line21Color(int color, bool underline) {
  const bool known = color >= kCaptionWhite && color <= kCaptionMagenta;
  return Pair(0x11, kColors[known ? color : kCaptionWhite] | (underline ? 1 : 0));
}

std::string Line21Italics(bool underline) { return Pair(0x11, 0x2E | (underline ? 1 : 0)); }

std::string Line21Background(int color, bool semi_transparent) {
  const bool known = color >= kCaptionWhite && color <= kCaptionBlack;
  return Pair(0x10, kColors[known ? color : kCaptionBlack] | (semi_transparent ? 1 : 0));
}

std::string TranslateCaptionText(std::string_view text, bool doubled) {
  std::string bytes;
  for (const char c : text) {
    if (c == kQuarter || c == kThreeQuarters) {
      bytes += c == kQuarter ? "1/4" : "3/4";
      continue;
    }
    const Glyph& glyph = kGlyphTable[static_cast<std::uint8_t>(c)];
    if (glyph.basic != '\0') bytes += glyph.basic;
    if (glyph.high == 0) continue;
    const std::string pair = Pair(glyph.high, glyph.low);
    bytes += pair;
    // Televisions take a pair that equals the one before for a repetition and leave it out. These
    // two characters do come in rows, so each is sent twice.
    const bool repeats = c == '\xA0' || c == '\xB6';
    if (doubled && repeats) bytes += pair;
  }
  return bytes;
}

int CountCaptionColumns(char character) {
  if (character == kQuarter || character == kThreeQuarters) return 3;
  const Glyph& glyph = kGlyphTable[static_cast<std::uint8_t>(character)];
  return glyph.basic != '\0' || glyph.high != 0 ? 1 : 0;
}

}  // namespace quorvex
