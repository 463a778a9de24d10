#pragma once

#include <string>
#include <string_view>

#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// "two 5 0 0" as "two 500": digits that were written one by one are one number. "two 3 25" may be
/// two numbers or three.
std::string JoinDigits(std::string_view words, bool in_any_strokes = false);

/// Whether `next` has more digits of the number, which takes a stroke for every few of them. Only a
/// year that one entry has written ends by itself, since no stroke of the number bar has all of its
/// digits: "in 1993 | 2 men", but "by 20 47 3".
bool GoesOnInDigits(std::string_view said, std::string_view next);

/// Where the code ends that something counted follows: "nine one one | five times", "405 | two
/// miles"; npos for other numbers.
std::size_t FindEndOfCode(std::string_view words, const CTranEntry& next, const TranState& state);

}  // namespace quorvex
