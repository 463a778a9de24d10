#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/numbers/number_reader.h"

namespace quorvex {

/// Puts digits in the places of a template's "#". Groups that fit its places one by one keep
/// together: "6", "5", "24" in "##/##/##" give "6/5/24". Where a template has too few places, the
/// digits too many go in front, or else into its last place.
std::string FillTemplate(std::string_view form, const std::vector<DigitGroup>& groups,
                         bool overflow_in_front = false);

std::string RomanNumeral(unsigned value);

/// "9:30"; a whole hour as the user wants it. Empty for digits that are no time of day.
std::string ClockTime(const std::vector<DigitGroup>& groups, const NumberRules& rules);

/// "June 5, 2024". Empty for digits that are no date.
std::string DateWithMonth(const std::vector<DigitGroup>& groups);

/// Day and year apart, as they follow the name of a month; either may be empty.
struct DayAndYear {
  std::string day;
  std::string year;
};
DayAndYear SplitDayAndYear(const std::vector<DigitGroup>& groups);

}  // namespace quorvex
