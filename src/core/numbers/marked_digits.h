#pragma once

#include <string_view>

namespace quorvex {

/// Whether a number can be written in a form of CNumStr without losing what the marks among its
/// digits mean: "3/4", "7/4/2026", "1983-84", "12:30" and "-5" only fit a form of their own kind.
/// Numbers without such marks fit any form, except fractions in words and "10%": "one-fourth" must
/// not become "14th".
bool FitsMarkedDigits(std::string_view text, int form);

}  // namespace quorvex
