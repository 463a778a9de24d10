#pragma once

#include <ctime>
#include <string>
#include <string_view>

namespace quorvex {

/// The ending of a day's number, such as "st" for the 21st.
std::string_view GetEndingOfDay(int day);

/// A time or date in the user's format: as FormatDateTimeText, with "%o" for the ending of the day
/// ("22nd") and `am` or `pm` for "%p" unless they are empty. The result is empty when it would be
/// longer than any date is.
std::string FormatMoment(std::string_view format, const std::tm& moment, std::string_view am = {},
                         std::string_view pm = {});

}  // namespace quorvex
