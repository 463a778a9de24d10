#include "core/numbers/marked_digits.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr char kEnDash = '\x96';
constexpr std::string_view kBeforeDigits = "$\x80\xa3.";  ///< and the signs of euro and pound

bool IsHyphen(char c) { return c == '-' || c == kEnDash; }

/// Whether a mark between digits separates two numbers, as in "3,4" and "1.2.3" but not in "1,200".
bool PartsNumbers(std::string_view text, std::size_t mark) {
  constexpr std::size_t kGroup = 3;
  const NumberRules& rules = GetLanguageRules().numbers;
  const auto count_digits = [](std::string_view from) {
    return static_cast<std::size_t>(std::ranges::find_if_not(from, IsDigitChar) - from.begin());
  };
  const std::string_view behind = text.substr(mark + 1);
  const std::size_t digits = count_digits(behind);
  if (text[mark] == rules.thousands_symbol) return digits != kGroup;
  return text[mark] == rules.decimal_symbol && digits + 1 < behind.size() &&
         behind[digits] == rules.decimal_symbol && IsDigitChar(behind[digits + 1]);
}

/// The marks between groups of digits and the lengths of these groups: "7/4/2026" has "//" and 1,
/// 1, 4.
struct Shape {
  std::string marks;
  std::vector<int> groups;
  bool is_signed = false;
  bool is_plain = true;  ///< the text has nothing but digits and single marks between them
};

Shape ShapeOf(std::string_view text) {
  const char time_symbol = GetLanguageRules().numbers.time_symbol;
  Shape shape;
  const auto is_digit = [&](std::size_t i) { return i < text.size() && IsDigitChar(text[i]); };
  // "$5-$10" is a range like "5-10", and "-.5" has a sign.
  const auto amount_begins = [&](std::size_t i) {
    return is_digit(text.find_first_not_of(kBeforeDigits, i));
  };
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool behind_digit = i > 0 && is_digit(i - 1);
    if (is_digit(i)) {
      if (!behind_digit) shape.groups.push_back(0);
      ++shape.groups.back();
    } else if (IsHyphen(text[i]) && amount_begins(i + 1) && !behind_digit) {
      // A hyphen is only a sign behind a blank: not in "twenty-5" and "(555)-1234".
      shape.is_signed |= i == 0 || IsSpaceOrLockspace(static_cast<unsigned char>(text[i - 1]));
      shape.is_plain = false;
    } else if (behind_digit && amount_begins(i + 1) &&
               (IsHyphen(text[i]) || text[i] == '/' || text[i] == ':' || text[i] == time_symbol ||
                PartsNumbers(text, i))) {
      shape.marks += IsHyphen(text[i]) ? '-' : text[i] == '/' ? '/' : ':';
    } else {
      shape.is_plain = false;
    }
  }
  return shape;
}

/// Whether the text is a fraction such as "one-fourth", "three tenth" or "three-quarters".
/// "twenty-fourth" and "one hundred fourth" are ordinals.
bool IsFractionInWords(std::string_view text) {
  std::string words = TrimBlanks(text);
  std::ranges::replace(words, '-', ' ');
  const std::size_t gap = words.rfind(' ');
  if (gap == std::string::npos) return false;
  const std::string last = words.substr(gap + 1);
  if (last.starts_with("quarter") || last == "half" || last == "halves") return true;
  return ReadNumber(last).is_ordinal && !ContinuesNumber(words.substr(0, gap), last);
}

}  // namespace

bool FitsMarkedDigits(std::string_view text, int form) {
  if (IsFractionInWords(text) || text.find('%') != text.npos) return false;
  const Shape shape = ShapeOf(text);
  if (shape.is_signed) return false;
  if (shape.marks.empty()) return true;
  const auto& groups = shape.groups;
  using Groups = std::vector<int>;
  switch (form) {
    case CNumStr::kDate:
      return shape.is_plain && (shape.marks == "//" || shape.marks == "--") && groups[0] <= 2 &&
             groups[1] <= 2 && groups[2] == 2;
    case CNumStr::kPhone:
      return shape.marks.find_first_not_of('-') == std::string::npos &&
             (groups == Groups{3, 4} || groups == Groups{3, 3, 4});
    case CNumStr::kSocialSecurity:
      return shape.marks == "--" && groups == Groups{3, 2, 4};
    case CNumStr::kZipCode:
      return shape.marks == "-" && groups == Groups{5, 4};
    default:  // such as "12:30", a time of day, which stays as it is
      return false;
  }
}

}  // namespace quorvex
