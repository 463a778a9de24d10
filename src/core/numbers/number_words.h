#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/language/language_rules.h"

namespace quorvex {

/// Wide enough for every number that has a name: 10 to the 33rd.
using BigNumber = unsigned __int128;

std::string DigitsOf(BigNumber value);
/// No value for texts that aren't digits or are too long.
std::optional<BigNumber> ValueOf(std::string_view digits);

/// What a number word does to the number that it belongs to.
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
  /// "two thousand twenty-four"; empty for numbers without a name.
  std::string InWords(BigNumber value) const;
  /// "two thousand twenty-fourth".
  std::string InOrdinalWords(BigNumber value) const;
  /// Whether digits can be replaced by a word of the user's language. There is none while the
  /// number words are the English ones, nor where a gender ("un", "une", "première") or a link
  /// ("vingt et un") decides.
  bool HasWordFor(BigNumber value, bool is_ordinal) const;
  /// The greatest named power of ten from `smallest` on that divides the value and leaves no more
  /// than three digits; an empty name if there is none.
  std::string_view RoundName(BigNumber value, BigNumber smallest, BigNumber& power) const;
  std::string_view PowerName(BigNumber power) const;

 private:
  int language_;
  std::array<std::string, NumberRules::kWords> words_;
  std::unordered_map<std::string, int> places_;
};

}  // namespace quorvex
