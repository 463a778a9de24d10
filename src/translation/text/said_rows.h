#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// What number words are: one number, several, or none that is clear.
struct SaidRow {
  enum Kind {
    kOneNumber,  ///< the words are one number after all
    kCount,      ///< "two 5-milligram tablets": several of one size
    kEstimate,   ///< "two, three times"
    kYears,      ///< "2012, 13"
    kHours,      ///< "9:00, 9:30"
    kShares,     ///< "50-50"
    kHeights,    ///< "five ten, five eleven", which stay as they were said
    kUnclear,    ///< "seventeen fifty an hour", "two or three hundred": they stay as well
  };

  Kind kind = kOneNumber;
  std::vector<std::string> numbers;
};

/// Parts number words that can't be one number where `next` follows: of "thirty forty people" and
/// "two five milligram tablets" both are numbers by themselves. "two fifty dollars" is one, which
/// leaves out the hundred, and so are digits that are read out: "two oh five". The words of one
/// number may be unclear, too.
SaidRow SplitRow(std::string_view said, const CTranEntry& next, const TranState& state);

/// Parts "nine nine thirty a.m." and "nine thirty ten a.m." into their two hours.
SaidRow SplitHours(std::string_view words);

/// Whether it may be feet and inches: "five ten".
bool IsHeight(std::string_view words);

/// Whether two numbers make one guess: "two, three", "four, five hundred".
bool MakeEstimate(std::string_view low, std::string_view high);

}  // namespace quorvex
