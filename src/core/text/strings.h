#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// The result of a search in any kind of text that finds nothing.
inline constexpr std::size_t npos = std::string::npos;

/// A text of `count` blanks; empty for a count below 0.
template <class Text = std::string>
Text Blanks(int count) {
  return Text(static_cast<std::size_t>(count > 0 ? count : 0), ' ');
}

/// The pieces between separators, empty ones included: an empty text gives one empty piece.
std::vector<std::string> SplitString(std::string_view text, char separator);
std::vector<std::u16string> SplitString(std::u16string_view text, char16_t separator);
std::string JoinStrings(const std::vector<std::string>& pieces, char separator);

/// Removes the text before the first "/" from `text`, together with the "/", and returns it.
std::string TakeBeforeSlash(std::string& text);

/// Replaces every occurrence and says whether there was one. With `whole_words`, an occurrence
/// with a letter directly before or after it is left alone.
bool ReplaceAll(std::string& text, std::string_view find, std::string_view replacement,
                bool whole_words = false);
bool ReplaceAllW(std::u16string& text, std::u16string_view find, std::u16string_view replacement,
                 bool whole_words = false);

/// Removes the first line with its line end from the text and returns it.
std::string_view TakeLine(std::string_view& text);
std::size_t CountChar(std::string_view text, char c);
/// The number of words as a reader counts them: stretches between blanks that aren't just
/// punctuation.
int CountWords(std::string_view text);
/// The text before the first blank, and the text behind the last one.
inline std::string_view FirstWord(std::string_view text) { return text.substr(0, text.find(' ')); }
inline std::string_view LastWord(std::string_view text) { return text.substr(text.rfind(' ') + 1); }
std::string TrimBlanks(std::string_view text);

std::string IntToString(std::int64_t value);
std::u16string IntToWideText(std::int64_t value);
/// The number at the start of the text, which may have blanks and a sign in front. 0 if there is
/// none; a number that is too large gives the greatest value of the type.
int StringToInt(std::string_view text);
int WStringToInt(std::u16string_view text);
std::int64_t WideTextToInt64(std::u16string_view text);
/// The number with two digits: "07". Of a greater one only the last two digits are written.
std::string FormatTwoDigits(int value);
/// A share in percent. 1 of 3 gives "33.33%", 0 of 5 gives ".00%", and anything of 0 gives "100%".
std::string FormatPercent(std::int64_t part, std::int64_t whole);

std::string ByteToHex(std::uint8_t byte, bool odd_parity = false);
std::uint8_t HexPairToByte(std::string_view text);
std::uint8_t ReverseBits(std::uint8_t byte);
/// Replaces "\x1B" by the byte of that value and "^C" by the control character; other text stays.
std::string DecodeControlEscapes(std::string_view text);

/// Whether a page number lies in a range as users write it for printing: "3", "1-5", "7-", "iii-v",
/// several with commas or blanks between them, EVEN, ODD. What follows a "|" is ignored. An empty
/// range holds every number.
bool PageInRange(std::string_view range, int number);
/// As above, for a page by the number that is printed on it. "iii" and "3" are different pages, and
/// those with Roman numerals come first. "113A" was inserted between 113 and 114.
bool PageInRange(std::string_view range, std::string_view printed_number);

namespace BitString {
bool Test(std::string_view bits, int bit);
void Toggle(std::string& bits, int bit);
int CountSetBits(std::string_view bits);
}  // namespace BitString

}  // namespace quorvex
