#include "core/text/strings.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <limits>

#include "core/text/chars.h"

namespace quorvex {
namespace {

template <typename Char>
std::vector<std::basic_string<Char>> Split(std::basic_string_view<Char> text, Char separator) {
  std::vector<std::basic_string<Char>> pieces;
  for (;;) {
    const std::size_t end = text.find(separator);
    pieces.emplace_back(text.substr(0, end));
    if (end == text.npos) return pieces;
    text.remove_prefix(end + 1);
  }
}

/// Whether a word goes on with this character. The apostrophe counts: "don" is no whole word in
/// "don't".
template <typename Char>
bool ContinuesWord(Char c) {
  return IsLetter(c) || IsApostrophe(c);
}

template <typename Char>
bool Replace(std::basic_string<Char>& text, std::basic_string_view<Char> find,
             std::basic_string_view<Char> replacement, bool whole_words) {
  if (find.empty()) return false;
  std::basic_string<Char> result;
  std::size_t done = 0;
  bool replaced = false;
  for (std::size_t at = text.find(find); at != text.npos; at = text.find(find, at)) {
    const std::size_t end = at + find.size();
    if (whole_words && ((at > 0 && ContinuesWord(text[at - 1])) ||
                        (end < text.size() && ContinuesWord(text[end])))) {
      ++at;
      continue;
    }
    result.append(text, done, at - done).append(replacement);
    done = at = end;
    replaced = true;
  }
  if (replaced) text = result.append(text, done);
  return replaced;
}

constexpr bool IsBlank(char32_t c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

template <typename Number, typename Char>
Number LeadingNumber(std::basic_string_view<Char> text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  const bool negative = !text.empty() && text.front() == '-';
  if (!text.empty() && (negative || text.front() == '+')) text.remove_prefix(1);
  Number value = 0;
  for (const Char c : text) {
    if (!IsDigitChar(c)) break;
    const Number digit = negative ? '0' - c : c - '0';
    if (__builtin_mul_overflow(value, Number{10}, &value) ||
        __builtin_add_overflow(value, digit, &value)) {
      return negative ? std::numeric_limits<Number>::min() : std::numeric_limits<Number>::max();
    }
  }
  return value;
}

/// The value of a hexadecimal digit; 255 for other characters.
int HexDigit(std::string_view text, std::size_t at) {
  const char c = at < text.size() ? text[at] : '\0';
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  return 255;
}

}  // namespace

std::vector<std::string> SplitString(std::string_view text, char separator) {
  return Split(text, separator);
}

std::vector<std::u16string> SplitString(std::u16string_view text, char16_t separator) {
  return Split(text, separator);
}

std::string JoinStrings(const std::vector<std::string>& pieces, char separator) {
  std::string joined;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    if (i > 0) joined += separator;
    joined += pieces[i];
  }
  return joined;
}

std::string TakeBeforeSlash(std::string& text) {
  const std::size_t slash = text.find('/');
  std::string before = text.substr(0, slash);
  text.erase(0, slash == text.npos ? slash : slash + 1);
  return before;
}

bool ReplaceAll(std::string& text, std::string_view find, std::string_view replacement,
                bool whole_words) {
  return Replace(text, find, replacement, whole_words);
}

bool ReplaceAllW(std::u16string& text, std::u16string_view find, std::u16string_view replacement,
                 bool whole_words) {
  return Replace(text, find, replacement, whole_words);
}

std::string_view TakeLine(std::string_view& text) {
  const std::size_t end = std::min(text.find('\n'), text.size());
  std::string_view line = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  if (line.ends_with('\r')) line.remove_suffix(1);
  return line;
}

std::size_t CountChar(std::string_view text, char c) { return std::ranges::count(text, c); }

int CountWords(std::string_view text) {
  std::string words(text);
  std::erase_if(words, [](char c) { return c == '?' || c == '.' || c == ',' || c == ';'; });
  words = TrimBlanks(words);
  if (words.empty()) return 0;
  int count = 1;
  for (std::size_t i = 1; i < words.size(); ++i) count += words[i - 1] == ' ' && words[i] != ' ';
  return count;
}

std::string TrimBlanks(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return std::string(text);
}

std::string IntToString(std::int64_t value) { return std::to_string(value); }

std::u16string IntToWideText(std::int64_t value) {
  const std::string digits = std::to_string(value);
  return {digits.begin(), digits.end()};
}

int StringToInt(std::string_view text) { return LeadingNumber<int>(text); }
int WStringToInt(std::u16string_view text) { return LeadingNumber<int>(text); }
std::int64_t WideTextToInt64(std::u16string_view text) { return LeadingNumber<std::int64_t>(text); }

std::string FormatTwoDigits(int value) {
  return value >= 0 && value < 10 ? '0' + std::to_string(value) : std::to_string(value % 100);
}

std::string FormatPercent(std::int64_t part, std::int64_t whole) {
  if (whole == 0) return "100%";
  std::string digits = std::to_string(part * 10'000 / whole);
  if (digits.size() < 2) digits = '0' + digits;
  return digits.insert(digits.size() - 2, ".") + '%';
}

std::string ByteToHex(std::uint8_t byte, bool odd_parity) {
  if (odd_parity) {
    byte &= 0x7F;
    if (std::popcount(byte) % 2 == 0) byte |= 0x80;
  }
  constexpr char kDigits[] = "0123456789ABCDEF";
  return {kDigits[byte >> 4], kDigits[byte & 15]};
}

std::uint8_t HexPairToByte(std::string_view text) {
  return static_cast<std::uint8_t>(HexDigit(text, 0) * 16 + HexDigit(text, 1));
}

std::uint8_t ReverseBits(std::uint8_t byte) {
  std::uint8_t reversed = 0;
  for (int bit = 0; bit < 8; ++bit) reversed = reversed << 1 | ((byte >> bit) & 1);
  return reversed;
}

std::string DecodeControlEscapes(std::string_view text) {
  std::string decoded;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i, 2) == "\\x" && HexDigit(text, i + 2) < 16 && HexDigit(text, i + 3) < 16) {
      decoded += static_cast<char>(HexPairToByte(text.substr(i + 2)));
      i += 3;
    } else if (text[i] == '^' && i + 1 < text.size() && text[i + 1] >= 'A' && text[i + 1] <= 'Z') {
      decoded += static_cast<char>(text[++i] - 'A' + 1);
    } else {
      decoded += text[i];
    }
  }
  return decoded;
}

namespace BitString {

bool Test(std::string_view bits, int bit) {
  if (bit < 0 || static_cast<std::size_t>(bit / 8) >= bits.size()) return false;
  return (bits[bit / 8] & (0x80 >> (bit % 8))) != 0;
}

void Toggle(std::string& bits, int bit) {
  if (bit < 0 || static_cast<std::size_t>(bit / 8) >= bits.size()) return;
  bits[bit / 8] = static_cast<char>(bits[bit / 8] ^ (0x80 >> (bit % 8)));
}

int CountSetBits(std::string_view bits) {
  int count = 0;
  for (const char byte : bits) count += std::popcount(static_cast<unsigned char>(byte));
  return count;
}

}  // namespace BitString
}  // namespace quorvex
