#include "core/text/chars.h"

#include <algorithm>
#include <array>

#include <unicode/uchar.h>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

constexpr bool Between(char16_t c, char16_t first, char16_t last) {
  return c >= first && c <= last;
}

/// The micro sign has no capital here: that one looks like an M and would turn micrograms into
/// milligrams.
constexpr char16_t kMicroSign = 0xB5;

char16_t Upper(char16_t c) {
  if (c < 0x80) return Between(c, 'a', 'z') ? c - 0x20 : c;
  return c == kMicroSign ? c : static_cast<char16_t>(u_toupper(c));
}

char16_t Lower(char16_t c) {
  if (c < 0x80) return Between(c, 'A', 'Z') ? c + 0x20 : c;
  return static_cast<char16_t>(u_tolower(c));
}

constexpr bool IsOneOf(char16_t c, std::u16string_view set) {
  return set.find(c) != std::u16string_view::npos;
}

bool IsUpper(char16_t c) { return c < 0x80 ? Between(c, 'A', 'Z') : u_isupper(c) || u_istitle(c); }
bool IsLower(char16_t c) { return c < 0x80 ? Between(c, 'a', 'z') || c == '\'' : u_islower(c); }

bool IsVowel(char16_t c) {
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

constexpr bool IsClosing(char16_t c) { return IsOneOf(c, u".?-:!)]>;¶–—’") || IsClosingQuote(c); }

std::array<bool, 256> MakeWordChars(std::string_view extra) {
  std::array<bool, 256> table{};
  for (const char c : extra) table[static_cast<unsigned char>(c)] = true;
  table[21] = table[22] = true;
  table[0x92] = table['\''];  // both are the apostrophe
  return table;
}

std::array<bool, 256> extra_word_chars = MakeWordChars("'-");

template <typename Text, typename Change>
Text Changed(Text text, Change change) {
  std::ranges::transform(text, text.begin(), change);
  return text;
}

}  // namespace

bool IsLetter(char16_t c) {
  if (c < 0x80) return Between(c, 'a', 'z') || Between(c, 'A', 'Z');
  return (U_GET_GC_MASK(c) & (U_GC_L_MASK | U_GC_M_MASK)) != 0 && !IsPunctuation(c);
}
bool IsUpperLetter(char16_t c) { return IsUpper(c); }
bool IsLowerLetter(char16_t c) { return IsLower(c); }
bool IsPunctuationChar(char16_t c) { return IsPunctuation(c); }
bool IsClosingPunctuation(char16_t c) { return IsClosing(c); }
char16_t ToUpperChar(char16_t c) { return Upper(c); }
char16_t ToLowerChar(char16_t c) { return Lower(c); }

bool IsLetter(unsigned char c) { return IsLetter(ByteToWide(c)); }
bool IsUpperLetter(unsigned char c) { return IsUpper(ByteToWide(c)); }
bool IsLowerLetter(unsigned char c) { return IsLower(ByteToWide(c)); }
bool IsVowelLetter(unsigned char c) { return IsVowel(ByteToWide(c)); }
bool IsPunctuationChar(unsigned char c) { return IsPunctuation(ByteToWide(c)); }
bool IsClosingPunctuation(unsigned char c) { return IsClosing(ByteToWide(c)); }
bool IsOpeningMark(char c) { return IsOpeningMark(ByteToWide(static_cast<unsigned char>(c))); }
unsigned char ToUpperChar(unsigned char c) { return WideToByte(Upper(ByteToWide(c)), c); }
unsigned char ToLowerChar(unsigned char c) { return WideToByte(Lower(ByteToWide(c)), c); }

std::string ToUpperCase(std::string_view text) {
  return Changed(std::string(text), [](char c) { return ToUpperChar(c); });
}
std::string ToLowerCase(std::string_view text) {
  return Changed(std::string(text), [](char c) { return ToLowerChar(c); });
}
std::string LettersAlone(std::string_view text) {
  std::string letters = ToLowerCase(text);
  std::erase_if(letters, [](char c) { return !IsWordCharNotHyphen(c); });
  return letters;
}
std::u16string ToUpperW(std::u16string_view text) { return Changed(std::u16string(text), Upper); }
std::u16string ToLowerW(std::u16string_view text) { return Changed(std::u16string(text), Lower); }

void SetWordChars(std::string_view extra) { extra_word_chars = MakeWordChars(extra); }

bool IsWordChar(unsigned char c) { return extra_word_chars[c] || IsDigitChar(c) || IsLetter(c); }

bool IsWordChar(char16_t c) {
  const unsigned char byte = WideToByte(c, 0);
  return byte != 0 ? IsWordChar(byte) : IsLetter(c);
}

}  // namespace quorvex
