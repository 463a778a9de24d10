#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/language/language_rules.h"

namespace quorvex {

/// Can hold every number that has a name: up to 10 to the 33rd.
using BigNumber = unsigned __int128;

std::string DigitsOf(BigNumber value);
/// The value of a text of digits; nothing if it has other characters or is too long.
std::optional<BigNumber> ValueOf(std::string_view digits);

/// A number word and its effect on the number to which it belongs.
struct NumberWord {
  enum Role { kValue, kHundred, kPower };

  Role role = kValue;
  BigNumber value = 0;
  bool is_ordinal = false;
};

/// The user's number words, for reading and for writing.
class NumberVocabulary {
 public:
  explicit NumberVocabulary(const LanguageRules& rules);

  std::optional<NumberWord> Find(std::string_view word) const;
  /// The number in words, such as "two thousand twenty-four"; empty if it has no name.
  std::string InWords(BigNumber value) const;
  /// The ordinal in words, such as "two thousand twenty-fourth".
  std::string InOrdinalWords(BigNumber value) const;
  /// Whether the user's language has a single right word for this number. It has none while the
  /// number words are still the English ones, and where the word depends on a gender ("un", "une",
  /// "première") or needs a link ("vingt et un").
  bool HasWordFor(BigNumber value, bool is_ordinal) const;
  /// The name of the greatest power of ten, from `smallest` on, that divides the value and leaves
  /// at most three digits: "million" for 5,000,000. Empty if there is none.
  std::string_view RoundName(BigNumber value, BigNumber smallest, BigNumber& power) const;
  std::string_view PowerName(BigNumber power) const;

 private:
  int language_;
  std::array<std::string, NumberRules::kWords> words_;
  std::unordered_map<std::string, int> places_;
};

}  // namespace quorvex
