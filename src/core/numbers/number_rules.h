#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/numbers/currency.h"

namespace quorvex {

/// The user's settings for reading and writing numbers.
struct NumberRules {
  /// The indexes in `words`: first 0 to 20, then 30 to 90, hundred, thousand and so on to the 1
  /// with 30 zeros. After them the ordinals in the same order: first to twentieth, thirtieth to
  /// ninetieth, hundredth, thousandth and so on.
  static constexpr int kWords = 77;
  static constexpr int kHundred = 28;
  static constexpr int kThousand = 29;
  static constexpr int kFirstOrdinal = 39;

  /// Kinds of numbers. The arrays of three below have a rule for each of them.
  enum Kind { kQuantity, kMoney, kOrdinal };

  std::array<std::string, kWords> words = EnglishWords();  ///< "NumStr0" to "NumStr76"
  std::string decimal_word = "point";                      ///< "DecimalWord"
  std::string group_word = "and";                          ///< "GroupWord"
  bool process_group_word = false;                         ///< "ProcessAndNumber"
  char thousands_symbol = ',';
  char decimal_symbol = '.';
  char time_symbol = ':';
  std::vector<CCurrency> currencies = StandardCurrencies();
  std::array<std::string, 10> ordinal_suffixes = {"th", "st", "nd", "rd", "th",
                                                  "th", "th", "th", "th", "th"};

  // Indexes of the choices on the settings page "Numbers".
  std::array<int, 3> write_out = {2, 2, 2};
  std::array<int, 3> write_out_at_start = {5, 5, 5};
  std::array<int, 3> magnitude = {2, 2, 2};
  std::array<int, 20> digit_rules = {-1};  ///< the CNumStr::Form of bare digits, by their count
  int hour_format = 0;
  int min_quantity_length = 0;
  bool raise_ordinals = false;  ///< "OrdExtra"
  /// Key "NumTemplate0" is for dates, 1 to 9 are the user's own, 10 is for telephone numbers.
  std::array<std::string, 11> templates;

  static std::array<std::string, kWords> EnglishWords();
};

}  // namespace quorvex
