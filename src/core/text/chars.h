#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Classes of characters, for text in the code page and for 16-bit text. Both forms give the same
// answer for a character that the code page holds.

bool IsLetter(unsigned char c);  ///< a letter of any script, or an accent; never the apostrophe
bool IsUpperLetter(unsigned char c);
bool IsLowerLetter(unsigned char c);  ///< also true for the apostrophe
bool IsVowelLetter(unsigned char c);
constexpr bool IsDigitChar(char32_t c) { return c >= '0' && c <= '9'; }
bool IsPunctuationChar(unsigned char c);
bool IsClosingPunctuation(unsigned char c);  ///< stands directly behind a word
/// Also the one that word processors write, as in "don’t".
constexpr bool IsApostrophe(char16_t c) { return c == u'\'' || c == u'’'; }
constexpr bool IsApostrophe(char c) { return c == '\'' || c == '\x92'; }
constexpr bool IsSpaceOrLockspace(char32_t c) { return c == 0x20 || c == 0x10; }
constexpr bool IsOneOf(char c, std::string_view set) { return set.find(c) != set.npos; }
constexpr bool IsOneOf(char16_t c, std::u16string_view set) { return set.find(c) != set.npos; }
constexpr bool IsOpeningBracket(char16_t c) { return c == u'(' || c == u'['; }
constexpr bool IsClosingBracket(char16_t c) { return c == u')' || c == u']'; }
constexpr bool IsOpeningQuote(char16_t c) { return IsOneOf(c, u"“‘„‚«‹"); }
/// Not the single one, ’, which is an apostrophe as well.
constexpr bool IsClosingQuote(char16_t c) { return IsOneOf(c, u"”»›"); }
/// Stands directly before a word: quotes, brackets, "¿" and "¡". Plain quotes may also close.
constexpr bool IsOpeningMark(char16_t c) {
  return IsOpeningBracket(c) || IsOpeningQuote(c) || IsOneOf(c, u"\"'¿¡");
}
bool IsOpeningMark(char c);

bool IsLetter(char16_t c);
bool IsUpperLetter(char16_t c);
bool IsLowerLetter(char16_t c);
bool IsPunctuationChar(char16_t c);
bool IsClosingPunctuation(char16_t c);

unsigned char ToUpperChar(unsigned char c);
unsigned char ToLowerChar(unsigned char c);
char16_t ToUpperChar(char16_t c);
char16_t ToLowerChar(char16_t c);

inline bool IsLetter(char c) { return IsLetter(static_cast<unsigned char>(c)); }
inline bool IsUpperLetter(char c) { return IsUpperLetter(static_cast<unsigned char>(c)); }
inline bool IsLowerLetter(char c) { return IsLowerLetter(static_cast<unsigned char>(c)); }
inline bool IsVowelLetter(char c) { return IsVowelLetter(static_cast<unsigned char>(c)); }
inline bool IsPunctuationChar(char c) { return IsPunctuationChar(static_cast<unsigned char>(c)); }
inline bool IsClosingPunctuation(char c) {
  return IsClosingPunctuation(static_cast<unsigned char>(c));
}
/// Closing punctuation or a comma.
inline bool IsMarkOfWord(char16_t c) { return c == u',' || IsClosingPunctuation(c); }
inline bool IsMarkOfWord(char c) { return c == ',' || IsClosingPunctuation(c); }
inline char ToUpperChar(char c) {
  return static_cast<char>(ToUpperChar(static_cast<unsigned char>(c)));
}
inline char ToLowerChar(char c) {
  return static_cast<char>(ToLowerChar(static_cast<unsigned char>(c)));
}

std::string ToUpperCase(std::string_view text);
std::string ToLowerCase(std::string_view text);
/// The text in lower case without punctuation and blanks. It is the same for a dictionary entry and
/// for the text written by it.
std::string LettersAlone(std::string_view text);
std::u16string ToUpperW(std::u16string_view text);
std::u16string ToLowerW(std::u16string_view text);

/// Sets the user's word characters ("WordChars"), which count as parts of a word besides letters
/// and digits. The characters 21 and 22, which enclose literal text, always count.
void SetWordChars(std::string_view extra);
bool IsWordChar(unsigned char c);
bool IsWordChar(char16_t c);
inline bool IsWordChar(char c) { return IsWordChar(static_cast<unsigned char>(c)); }
inline bool IsWordCharNotHyphen(char c) { return c != '-' && IsWordChar(c); }
inline bool IsWordCharNotHyphen(char16_t c) { return c != u'-' && IsWordChar(c); }

}  // namespace quorvex
