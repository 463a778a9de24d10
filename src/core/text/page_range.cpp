#include <algorithm>
#include <limits>
#include <ranges>

#include "core/numbers/number_forms.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// Reads the numbers and ranges of a text such as "3, 7-9, 12-".
class RangeReader {
 public:
  explicit RangeReader(std::string_view text) : text_(text) {}

  /// Reads the next number or range; false at the end of the text.
  bool Next(int& first, int& last) {
    while (at_ < text_.size() && !IsDigitChar(text_[at_]) && text_[at_] != '-') ++at_;
    if (at_ == text_.size()) return false;
    first = IsDigitChar(text_[at_]) ? Number() : 0;
    last = first;
    SkipBlanks();
    if (at_ == text_.size() || !IsRangeMark(text_[at_])) return true;
    // The mark is "-", ":" or ".", or a word such as TO or THRU.
    while (at_ < text_.size() && (IsRangeMark(text_[at_]) || IsUpperLetter(text_[at_]))) ++at_;
    SkipBlanks();
    const bool ends = at_ < text_.size() && IsDigitChar(text_[at_]);
    last = ends ? Number() : std::numeric_limits<int>::max();
    return true;
  }

 private:
  static bool IsRangeMark(char c) { return c == '-' || c == ':' || c == '.' || c == 'T'; }

  void SkipBlanks() {
    while (at_ < text_.size() && text_[at_] == ' ') ++at_;
  }

  int Number() {
    const int value = StringToInt(text_.substr(at_));
    while (at_ < text_.size() && IsDigitChar(text_[at_])) ++at_;
    return value;
  }

  std::string_view text_;
  std::size_t at_ = 0;
};

/// The value of a Roman numeral in capital letters; 0 when the text isn't one.
int ReadRoman(std::string_view numeral) {
  constexpr std::string_view kLetters = "IVXLCDM";
  constexpr int kValues[] = {1, 5, 10, 50, 100, 500, 1000};
  int sum = 0;
  int highest = 0;
  for (const char letter : numeral | std::views::reverse) {
    const std::size_t index = kLetters.find(letter);
    if (index == kLetters.npos) return 0;
    sum += kValues[index] < highest ? -kValues[index] : kValues[index];
    highest = std::max(highest, kValues[index]);
  }
  return sum > 0 && RomanNumeral(static_cast<unsigned>(sum)) == numeral ? sum : 0;
}

/// The range with Roman numerals in digits: "III-V" becomes "3-5". Numbers that were in digits
/// already are increased by `raise`.
std::string WithRomanAsDigits(std::string_view text, int raise) {
  std::string result;
  while (!text.empty()) {
    const bool is_number = IsDigitChar(text.front());
    const auto* const end = std::ranges::find_if_not(
        text, [&](char c) { return is_number ? IsDigitChar(c) : IsUpperLetter(c); });
    const std::string_view word(text.begin(), std::max(end, text.begin() + 1));
    if (is_number) {
      const int value = std::min(StringToInt(word), std::numeric_limits<int>::max() - raise);
      result += IntToString(value + raise);
    } else {
      const int value = ReadRoman(word);
      result += value != 0 ? IntToString(value) : std::string(word);
    }
    text.remove_prefix(word.size());
  }
  return result;
}

/// Whether a range holds the number. Numbers that the range has in digits are increased by `raise`;
/// the caller has done the same with the number if it is printed in digits.
bool IsInRange(std::string_view range, int number, int raise) {
  std::string text = ToUpperCase(range.substr(0, range.find('|')));
  if (text.find("EVEN") != text.npos && number % 2 != 0) return false;
  if (text.find("ODD") != text.npos && number % 2 == 0) return false;
  text = WithRomanAsDigits(text, raise);
  if (text.find_first_of("0123456789") == text.npos) return true;

  RangeReader ranges(text);
  for (int first, last; ranges.Next(first, last);) {
    if (number >= std::min(first, last) && number <= std::max(first, last)) return true;
  }
  return false;
}

}  // namespace

bool PageInRange(std::string_view range, int number) { return IsInRange(range, number, 0); }

bool PageInRange(std::string_view range, std::string_view printed_number) {
  constexpr int kRomanNumbers = 4000;  // above all Roman numerals, and even for EVEN and ODD
  const int roman = ReadRoman(ToUpperCase(printed_number));
  const int number = roman != 0 ? roman : StringToInt(printed_number) + kRomanNumbers;
  return IsInRange(range, number, kRomanNumbers);
}

}  // namespace quorvex
