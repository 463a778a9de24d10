#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A unit of money. It is stored as "D/dollar/dollars/$^/1.0": letter, singular, plural, symbol
/// ("^" stands for the amount) and worth.
struct CCurrency {
  std::string code;
  std::string name;
  std::string plural;
  std::string symbol;
  std::string rate = "1.0";
  std::string flags;  ///< "!": a number ends behind this unit, "+": another unit may follow

  bool Closes() const { return flags.find('!') != std::string::npos; }
  bool Follows() const { return flags.find('+') != std::string::npos; }

  /// The rate as a number, read alike in every locale; 0 when it isn't one.
  double Worth() const;

  static CCurrency FromText(std::string_view text);
  std::string ToText() const;

  bool operator==(const CCurrency&) const = default;
};

std::vector<CCurrency> StandardCurrencies();

}  // namespace quorvex
