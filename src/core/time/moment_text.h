#pragma once

#include <ctime>
#include <string>
#include <string_view>

namespace quorvex {

/// "st" for the 21st.
std::string_view GetEndingOfDay(int day);

/// A time or date as the user has it written into text: FormatDateTimeText with "%o" for the ending
/// of the day ("22nd"), and "%p" in the given words unless they are empty. Empty when it comes out
/// longer than any date is.
std::string FormatMoment(std::string_view format, const std::tm& moment, std::string_view am = {},
                         std::string_view pm = {});

}  // namespace quorvex
