#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/numbers/number_words.h"

namespace quorvex {

/// Digits that were said or written together: "nineteen ninety-five" has two such groups.
struct DigitGroup {
  std::string digits;
  bool from_words = false;
};

/// A number as it was said, with its unit if it is money.
struct Amount {
  std::vector<DigitGroup> groups;
  std::string decimals;
  BigNumber unit = 1;  ///< of "5.2 million" the million
  int currency = -1;

  /// The digits of all groups.
  std::string Digits() const;
};

struct NumberReading {
  std::vector<Amount> amounts;  ///< "five pounds ten shillings" has two; "$5.25" has one
  int minor_currency = -1;      ///< unit of the decimals, when they were said with one
  bool is_ordinal = false;
  bool is_whole = true;  ///< everything in the text belongs to the number
};

NumberReading ReadNumber(std::string_view text);
/// The digits of the first amount as one number; 0 if there is none.
BigNumber ValueOfWords(std::string_view text);

// Where a number ends

/// Whether `more` belongs to the number. "twenty" goes on with "fifth", but "two thirds" and "505
/// Fifth Street" are two numbers each.
bool ContinuesNumber(std::string_view number, std::string_view more);

/// Whether a number may go on behind the word and "and": "hundred and", "dollars and".
bool TakesGroupWord(std::string_view word);

/// The numbers that a row of words holds when none is read as the end of another: "nineteen" and
/// "ninety-five".
std::vector<std::string> SplitGroups(std::string_view text);

/// One of several numbers that were said in a row.
struct SaidNumber {
  std::string before;  ///< what parts it from the last one: a blank, or " and "
  std::string text;
};

/// "five hundred and ten" and "five dollars ten cents" are one number each. "one hundred and two
/// hundred" are two, and so are those of "fifty dollars two times".
std::vector<SaidNumber> SplitNumbers(std::string_view text);

}  // namespace quorvex
