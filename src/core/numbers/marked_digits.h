#pragma once

#include <string_view>

namespace quorvex {

/// Digits with marks among them say more than the digits: "3/4", "7/4/2026", "1983-84", "12:30",
/// "-5". Whether they may be written in a form of CNumStr: only in one of their own kind. True for
/// numbers without such marks, but for fractions in words and "10%": "one-fourth" isn't "14th".
bool FitsMarkedDigits(std::string_view text, int form);

}  // namespace quorvex
