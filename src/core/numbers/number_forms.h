#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/numbers/number_reader.h"

namespace quorvex {

/// Writes digits into the places that "#" marks in a template. Groups that fit the template's
/// places one by one are kept together: "6", "5", "24" in "##/##/##" give "6/5/24". Digits for
/// which there is no place go in front, or otherwise into the last place.
std::string FillTemplate(std::string_view form, const std::vector<DigitGroup>& groups,
                         bool overflow_in_front = false);

std::string RomanNumeral(unsigned value);

/// A time such as "9:30", with whole hours as the user wants them. Empty when the digits are no
/// time of day.
std::string ClockTime(const std::vector<DigitGroup>& groups, const NumberRules& rules);

/// A date such as "June 5, 2024". Empty when the digits are no date.
std::string DateWithMonth(const std::vector<DigitGroup>& groups);

/// A day and a year, to stand behind the name of a month. Either may be empty.
struct DayAndYear {
  std::string day;
  std::string year;
};
DayAndYear SplitDayAndYear(const std::vector<DigitGroup>& groups);

}  // namespace quorvex
