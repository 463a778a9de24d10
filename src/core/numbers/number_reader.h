#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/numbers/number_words.h"

namespace quorvex {

/// Digits that were said or written together. "nineteen ninety-five" has two groups: 19 and 95.
struct DigitGroup {
  std::string digits;
  bool from_words = false;
};

/// A number as it was said, with its unit if it is money.
struct Amount {
  std::vector<DigitGroup> groups;
  std::string decimals;
  BigNumber unit = 1;  ///< a million for "5.2 million"
  int currency = -1;

  /// The digits of all groups.
  std::string Digits() const;
};

struct NumberReading {
  std::vector<Amount> amounts;  ///< one for "$5.25", two for "five pounds ten shillings"
  int minor_currency = -1;  ///< unit that was said for the decimals, such as cents; -1 without one
  bool is_ordinal = false;
  bool is_whole = true;  ///< false when the text holds more than the number
};

NumberReading ReadNumber(std::string_view text);
/// The value of the first number in the text, from the digits of all its groups; 0 if there is
/// none.
BigNumber ValueOfWords(std::string_view text);

// Where a number ends

/// Whether `more` continues the number. "twenty" and "fifth" are one number, but "two thirds" and
/// "505 Fifth Street" hold two each.
bool ContinuesNumber(std::string_view number, std::string_view more);

/// Whether "and" behind this word may continue the number, as in "hundred and" and "dollars and".
bool TakesGroupWord(std::string_view word);

/// The groups of a row of number words, such as "nineteen" and "ninety-five".
std::vector<std::string> SplitGroups(std::string_view text);

/// One of several numbers that were said in a row.
struct SaidNumber {
  std::string before;  ///< what stood in front of it: a blank or " and "
  std::string text;
};

/// Splits a text where one number ends and the next begins. "five hundred and ten" and "five
/// dollars ten cents" are one number each; "one hundred and two hundred" and "fifty dollars two
/// times" are two.
std::vector<SaidNumber> SplitNumbers(std::string_view text);

}  // namespace quorvex
