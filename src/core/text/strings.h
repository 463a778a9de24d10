#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// What a search in any kind of text gives when it finds nothing.
inline constexpr std::size_t npos = std::string::npos;

/// So many blanks, or none for a count below 0.
template <class Text = std::string>
Text Blanks(int count) {
  return Text(static_cast<std::size_t>(count > 0 ? count : 0), ' ');
}

/// The pieces between separators, empty ones included: an empty text gives one empty piece.
std::vector<std::string> SplitString(std::string_view text, char separator);
std::vector<std::u16string> SplitString(std::u16string_view text, char16_t separator);
std::string JoinStrings(const std::vector<std::string>& pieces, char separator);

/// Takes the text before the first "/" out of `text`, which keeps what follows the "/".
std::string TakeBeforeSlash(std::string& text);

/// Replaces every occurrence and says whether there was one. With `whole_words`, an occurrence
/// with a letter directly before or after it is left alone.
bool ReplaceAll(std::string& text, std::string_view find, std::string_view replacement,
                bool whole_words = false);
bool ReplaceAllW(std::u16string& text, std::u16string_view find, std::u16string_view replacement,
                 bool whole_words = false);

/// Takes a line with its end from the front of the text.
std::string_view TakeLine(std::string_view& text);
std::size_t CountChar(std::string_view text, char c);
/// Words as a reader counts them: stretches between blanks, marks of punctuation left out.
int CountWords(std::string_view text);
/// Up to the first blank, and from behind the last one on.
inline std::string_view FirstWord(std::string_view text) { return text.substr(0, text.find(' ')); }
inline std::string_view LastWord(std::string_view text) { return text.substr(text.rfind(' ') + 1); }
std::string TrimBlanks(std::string_view text);

std::string IntToString(std::int64_t value);
std::u16string IntToWideText(std::int64_t value);
/// The number at the start of the text: blanks, a sign, digits. 0 without one; values beyond the
/// type end at its limit.
int StringToInt(std::string_view text);
int WStringToInt(std::u16string_view text);
std::int64_t WideTextToInt64(std::u16string_view text);
/// "07"; only the last two digits of greater values.
std::string FormatTwoDigits(int value);
/// 1 of 3 gives "33.33%", 0 of 5 ".00%", anything of 0 "100%".
std::string FormatPercent(std::int64_t part, std::int64_t whole);

std::string ByteToHex(std::uint8_t byte, bool odd_parity = false);
std::uint8_t HexPairToByte(std::string_view text);
std::uint8_t ReverseBits(std::uint8_t byte);
/// "\x1B" becomes that byte, "^C" the control character; the rest stays.
std::string DecodeControlEscapes(std::string_view text);

/// Whether the number lies in a range text as print windows take it: "3", "1-5", "7-", "iii-v",
/// lists by comma or blank, EVEN, ODD; what follows a "|" is ignored, an empty text holds every
/// number.
bool PageInRange(std::string_view range, int number);
/// The same for a page by the number that is printed on it: "iii" and "3" are two pages, and all in
/// Roman numerals come before those in digits.
bool PageInRange(std::string_view range, std::string_view printed_number);

namespace BitString {
bool Test(std::string_view bits, int bit);
void Toggle(std::string& bits, int bit);
int CountSetBits(std::string_view bits);
}  // namespace BitString

}  // namespace quorvex
