#include "core/text/expr_parser.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

struct ExprError {
  std::string what;
  std::size_t column;
};

/// Works out one expression. Throws an ExprError at the place where it can't be understood.
class Evaluation {
 public:
  Evaluation(std::string_view text, std::map<std::string, double, std::less<>>& variables)
      : text_(text), variables_(variables) {}

  double Run() {
    const std::string name = TakeName();
    if (!name.empty() && Take('=')) return variables_[name] = ToTheEnd();
    at_ = 0;
    return ToTheEnd();
  }

 private:
  double ToTheEnd() {
    const double value = Sum();
    SkipBlanks();
    if (at_ < text_.size()) Fail("Unexpected character");
    return value;
  }

  double Sum() {
    double value = Product();
    for (;;) {
      if (Take('+')) {
        value += Product();
      } else if (Take('-')) {
        value -= Product();
      } else {
        return value;
      }
    }
  }

  double Product() {
    double value = Factor();
    for (;;) {
      if (Take('*')) {
        value *= Factor();
      } else if (Take('/')) {
        value /= Divisor();
      } else if (Take('%')) {
        value = std::fmod(value, Divisor());
      } else {
        return value;
      }
    }
  }

  double Divisor() {
    const double value = Factor();
    if (value == 0) Fail("Division by zero");
    return value;
  }

  double Factor() {
    if (Take('-')) return -Factor();
    if (Take('+')) return Factor();
    if (Take('(')) {
      const double value = Sum();
      if (!Take(')')) Fail("Missing parenthesis");
      return value;
    }
    if (const std::string name = TakeName(); !name.empty()) {
      const auto variable = variables_.find(name);
      if (variable == variables_.end()) Fail("Unknown name " + name);
      return variable->second;
    }
    return Number();
  }

  double Number() {
    double value = 0;
    const char* start = text_.data() + at_;
    const char* last = text_.data() + text_.size();
    const bool is_number = start < last && (IsDigitChar(*start) || *start == '.');
    const auto [end, error] = std::from_chars(start, last, value, std::chars_format::fixed);
    if (!is_number || error != std::errc()) Fail("Number expected");
    at_ += end - start;
    return value;
  }

  /// Takes a name from this place and returns it in capitals, since letter case makes no
  /// difference.
  std::string TakeName() {
    SkipBlanks();
    const std::size_t start = at_;
    while (at_ < text_.size() &&
           (IsAsciiLetter(text_[at_]) || (at_ > start && IsDigitChar(text_[at_])))) {
      ++at_;
    }
    return ToUpperCase(text_.substr(start, at_ - start));
  }

  static bool IsAsciiLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
  }

  bool Take(char sign) {
    SkipBlanks();
    if (at_ == text_.size() || text_[at_] != sign) return false;
    ++at_;
    return true;
  }

  void SkipBlanks() {
    while (at_ < text_.size() && text_[at_] == ' ') ++at_;
  }

  [[noreturn]] void Fail(std::string what) const { throw ExprError{std::move(what), at_ + 1}; }

  std::string_view text_;
  std::size_t at_ = 0;
  std::map<std::string, double, std::less<>>& variables_;
};

/// Writes a result with six digits, but never with less than two decimals: sums of money keep their
/// cents. It has no exponent, which nobody would understand in a bill.
std::string ToText(double value) {
  constexpr int kDigits = 6;
  constexpr int kCents = 2;
  const int whole_digits =
      value == 0 ? 1 : static_cast<int>(std::floor(std::log10(std::abs(value)))) + 1;
  char digits[400];
  const char* const end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed,
                                        std::clamp(kDigits - whole_digits, kCents, 10))
                              .ptr;
  std::string text{std::string_view(digits, end)};
  if (text.find('.') != text.npos) text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  return text == "-0" ? "0" : text;
}

}  // namespace

std::string ExprParser::Evaluate(std::string_view text) {
  // The limit also bounds how deeply parentheses can be nested.
  constexpr std::size_t kLongest = 255;
  try {
    if (text.size() > kLongest) throw ExprError{"Expression too long", kLongest + 1};
    return ToText(Evaluation(text, variables_).Run());
  } catch (const ExprError& error) {
    return "Error: " + error.what + " (col " + std::to_string(error.column) + ")";
  }
}

}  // namespace quorvex
