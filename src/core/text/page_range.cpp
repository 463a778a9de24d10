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

/// A page's number and its place among those that were inserted behind that page: 113A is {113, 1}.
struct PageNumber {
  int number = 0;
  int place = 0;

  /// A single number, which rises from page to page.
  int ToInt() const {
    constexpr int kPlaces = 32;
    return std::min(number, std::numeric_limits<int>::max() / kPlaces - 1) * kPlaces + place;
  }
};

int PlaceOf(char letter) { return letter - 'A' + 1; }

/// Reads "XII" or "XIIA", in capital letters.
PageNumber ReadRomanPage(std::string_view text) {
  if (const int number = ReadRoman(text); number != 0 || text.empty()) return {number, 0};
  const int number = ReadRoman(text.substr(0, text.size() - 1));
  return number != 0 ? PageNumber{number, PlaceOf(text.back())} : PageNumber();
}

/// Takes the digits at the start of the text, and a letter that belongs to them. In "3TO5" and
/// "3T5" none does.
PageNumber TakePage(std::string_view& text) {
  PageNumber page{StringToInt(text), 0};
  text.remove_prefix(std::min(text.find_first_not_of("0123456789"), text.size()));
  const auto is_part = [](char c) { return IsDigitChar(c) || IsUpperLetter(c); };
  const bool has_letter = !text.empty() && IsUpperLetter(text[0]) && text[0] != 'T' &&
                          (text.size() == 1 || !is_part(text[1]));
  if (has_letter) {
    page.place = PlaceOf(text[0]);
    text.remove_prefix(1);
  }
  return page;
}

/// The range with every page as a single number. Numbers that were in digits already are increased
/// by `raise`, others were Roman.
std::string WithPlainNumbers(std::string_view text, int raise) {
  std::string result;
  while (!text.empty()) {
    if (IsDigitChar(text.front())) {
      PageNumber page = TakePage(text);
      page.number = std::min(page.number, std::numeric_limits<int>::max() - raise) + raise;
      result += IntToString(page.ToInt());
      continue;
    }
    const auto* const end = std::ranges::find_if_not(text, [](char c) { return IsUpperLetter(c); });
    const std::string_view word(text.begin(), std::max(end, text.begin() + 1));
    const PageNumber page = ReadRomanPage(word);
    result += page.number != 0 ? IntToString(page.ToInt()) : std::string(word);
    text.remove_prefix(word.size());
  }
  return result;
}

/// Whether a range holds the page. Numbers that the range has in digits are increased by `raise`;
/// the caller has done the same with the page's if it is printed in digits.
bool IsInRange(std::string_view range, const PageNumber& page, int raise) {
  std::string text = ToUpperCase(range.substr(0, range.find('|')));
  if (text.find("EVEN") != text.npos && page.number % 2 != 0) return false;
  if (text.find("ODD") != text.npos && page.number % 2 == 0) return false;
  text = WithPlainNumbers(text, raise);
  if (text.find_first_of("0123456789") == text.npos) return true;

  const int number = page.ToInt();
  RangeReader ranges(text);
  for (int first, last; ranges.Next(first, last);) {
    if (number >= std::min(first, last) && number <= std::max(first, last)) return true;
  }
  return false;
}

}  // namespace

bool PageInRange(std::string_view range, int number) { return IsInRange(range, {number, 0}, 0); }

bool PageInRange(std::string_view range, std::string_view printed_number) {
  constexpr int kRomanNumbers = 4000;  // above all Roman numerals, and even for EVEN and ODD
  const std::string name = ToUpperCase(printed_number);
  PageNumber page = ReadRomanPage(name);
  if (page.number == 0) {
    std::string_view digits = name;
    page = TakePage(digits);
    page.number += kRomanNumbers;
  }
  return IsInRange(range, page, kRomanNumbers);
}

}  // namespace quorvex
