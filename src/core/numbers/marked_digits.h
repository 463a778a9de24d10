#pragma once

#include <string_view>

namespace quorvex {

/// Whether a number may be written in a form of CNumStr, though marks among its digits say more
/// than the digits: "3/4", "7/4/2026", "1983-84", "12:30" and "-5" only go into one of their own
/// kind. True for numbers without such marks, but for fractions in words and "10%": "one-fourth"
/// isn't "14th".
bool FitsMarkedDigits(std::string_view text, int form);

}  // namespace quorvex
