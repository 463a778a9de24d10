#include "core/text/chars.h"

#include <algorithm>
#include <array>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

constexpr bool Between(char16_t c, char16_t first, char16_t last) {
  return c >= first && c <= last;
}

/// Blocks where each capital is directly followed by its small letter.
constexpr bool InPairedBlock(char16_t c, bool& capitals_are_odd) {
  capitals_are_odd = Between(c, 0x0139, 0x0148) || Between(c, 0x0179, 0x017E);
  if (c == 0x0130 || c == 0x0131) return false;  // I with and without dot pair with i and I
  return capitals_are_odd || Between(c, 0x0100, 0x0137) || Between(c, 0x014A, 0x0177) ||
         Between(c, 0x0460, 0x0481) || Between(c, 0x048A, 0x04BF) || Between(c, 0x04D0, 0x052F);
}

constexpr char16_t Upper(char16_t c) {
  if (c < 0x80) return Between(c, 'a', 'z') ? c - 0x20 : c;
  if (Between(c, 0xE0, 0xFE)) return c == 0xF7 ? c : c - 0x20;
  if (c == 0xFF) return 0x0178;
  if (bool odd; InPairedBlock(c, odd)) return (c % 2 == 1) == odd ? c : c - 1;
  if (Between(c, 0x03B1, 0x03C9)) return c == 0x03C2 ? 0x03A3 : c - 0x20;
  if (Between(c, 0x0430, 0x044F)) return c - 0x20;
  if (Between(c, 0x0450, 0x045F)) return c - 0x50;
  return c;
}

constexpr char16_t Lower(char16_t c) {
  if (c < 0x80) return Between(c, 'A', 'Z') ? c + 0x20 : c;
  if (Between(c, 0xC0, 0xDE)) return c == 0xD7 ? c : c + 0x20;
  if (c == 0x0178) return 0xFF;
  if (bool odd; InPairedBlock(c, odd)) return (c % 2 == 1) == odd ? c + 1 : c;
  if (Between(c, 0x0391, 0x03A9)) return c == 0x03A2 ? c : c + 0x20;
  if (Between(c, 0x0410, 0x042F)) return c + 0x20;
  if (Between(c, 0x0400, 0x040F)) return c + 0x50;
  return c;
}

constexpr bool IsOneOf(char16_t c, std::u16string_view set) {
  return set.find(c) != std::u16string_view::npos;
}

constexpr bool IsUpper(char16_t c) { return Lower(c) != c; }
constexpr bool IsLower(char16_t c) {
  // The micro sign and the sharp s are small letters without a capital.
  return Upper(c) != c || IsOneOf(c, u"'\u00B5\u00DF");
}

constexpr bool IsVowel(char16_t c) {
  c = Upper(c);
  return IsOneOf(c, u"AEIOU") || Between(c, 0xC0, 0xC6) || Between(c, 0xC8, 0xCF) ||
         Between(c, 0xD2, 0xD6) || Between(c, 0xD8, 0xDC) ||
         IsOneOf(c, u"\u0410\u0415\u0401\u0418\u041E\u0423\u042B\u042D\u042E\u042F");
}

constexpr bool IsPunctuation(char16_t c) {
  if (c < 0x80) return Between(c, 16, 22) || IsOneOf(c, u".?:!,;-~_'\"#$%&()+/<=>[]");
  if (Between(c, 0xA1, 0xBF))
    return !IsOneOf(c, u"\u00AA\u00B2\u00B3\u00B5\u00B9\u00BA\u00BC\u00BD\u00BE");
  return c == 0xD7 || c == 0xF7 || c == 0x02C6 || c == 0x02DC || Between(c, 0x2010, 0x2027) ||
         Between(c, 0x2030, 0x205E) || Between(c, 0x20A0, 0x20CF) || c == 0x2116 || c == 0x2122;
}

constexpr bool IsClosing(char16_t c) {
  return IsOneOf(c, u".?-:!)]>;\u00B6\u2013\u2014\u2019\u201D");
}

/// A letter, or a character of a script without capitals.
constexpr bool IsLetter(char16_t c) {
  return c != '\'' && (IsUpper(c) || IsLower(c) || Between(c, 0x0180, 0x02AF) ||
                       Between(c, 0x0300, 0x1FFF) || Between(c, 0x3040, 0xD7FF));
}

std::array<bool, 256> MakeWordChars(std::string_view extra) {
  std::array<bool, 256> table{};
  for (const char c : extra) table[static_cast<unsigned char>(c)] = true;
  table[21] = table[22] = true;
  return table;
}

std::array<bool, 256> extra_word_chars = MakeWordChars("'-");

template <typename Text, typename Change>
Text Changed(Text text, Change change) {
  std::ranges::transform(text, text.begin(), change);
  return text;
}

}  // namespace

bool IsUpperLetter(char16_t c) { return IsUpper(c); }
bool IsLowerLetter(char16_t c) { return IsLower(c); }
bool IsPunctuationChar(char16_t c) { return IsPunctuation(c); }
bool IsClosingPunctuation(char16_t c) { return IsClosing(c); }
char16_t ToUpperChar(char16_t c) { return Upper(c); }
char16_t ToLowerChar(char16_t c) { return Lower(c); }

bool IsUpperLetter(unsigned char c) { return IsUpper(ByteToWide(c)); }
bool IsLowerLetter(unsigned char c) { return IsLower(ByteToWide(c)); }
bool IsVowelLetter(unsigned char c) { return IsVowel(ByteToWide(c)); }
bool IsPunctuationChar(unsigned char c) { return IsPunctuation(ByteToWide(c)); }
bool IsClosingPunctuation(unsigned char c) { return IsClosing(ByteToWide(c)); }
unsigned char ToUpperChar(unsigned char c) { return WideToByte(Upper(ByteToWide(c)), c); }
unsigned char ToLowerChar(unsigned char c) { return WideToByte(Lower(ByteToWide(c)), c); }

std::string ToUpperCase(std::string_view text) {
  return Changed(std::string(text), [](char c) { return ToUpperChar(c); });
}
std::string ToLowerCase(std::string_view text) {
  return Changed(std::string(text), [](char c) { return ToLowerChar(c); });
}
std::u16string ToUpperW(std::u16string_view text) { return Changed(std::u16string(text), Upper); }
std::u16string ToLowerW(std::u16string_view text) { return Changed(std::u16string(text), Lower); }

void SetWordChars(std::string_view extra) { extra_word_chars = MakeWordChars(extra); }

bool IsWordChar(unsigned char c) {
  return extra_word_chars[c] || IsDigitChar(c) || IsLetter(ByteToWide(c));
}

bool IsWordChar(char16_t c) {
  const unsigned char byte = WideToByte(c, 0);
  return byte != 0 ? IsWordChar(byte) : IsLetter(c);
}

}  // namespace quorvex
