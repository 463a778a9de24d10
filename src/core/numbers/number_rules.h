#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/numbers/currency.h"

namespace quorvex {

/// How the user has numbers read and written.
struct NumberRules {
  /// The places of the number words: values 0 to 20, then 30 to 90, hundred, thousand and on by
  /// thousands to the 1 with 30 zeros; after them the ordinals first to twentieth, thirtieth to
  /// ninetieth, hundredth, thousandth and so on.
  static constexpr int kWords = 77;
  static constexpr int kHundred = 28;
  static constexpr int kThousand = 29;
  static constexpr int kFirstOrdinal = 39;

  /// Each kind of number has rules of its own in the arrays of three.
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

  // Places in the lists of the settings page "Numbers".
  std::array<int, 3> write_out = {2, 2, 2};
  std::array<int, 3> write_out_at_start = {5, 5, 5};
  std::array<int, 3> magnitude = {2, 2, 2};
  std::array<int, 20> digit_rules = {-1};  ///< form of a number by its count of digits
  int hour_format = 0;
  int min_quantity_length = 0;
  bool raise_ordinals = false;  ///< "OrdExtra"
  /// "NumTemplate0" (dates), 1 to 9 (the user's own), 10 (telephone numbers).
  std::array<std::string, 11> templates;

  static std::array<std::string, kWords> EnglishWords();
};

}  // namespace quorvex
