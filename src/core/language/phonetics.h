#pragma once

#include <map>
#include <string>
#include <string_view>

namespace quorvex {

/// How a stroke may be spelled, by rank: 0 is the preferred way.
using StrokeReadings = std::multimap<int, std::string>;

enum class ReadingMode {
  kBasic = 2,
  kIntelligent = 3,  ///< the basic spelling of each chord, then its variations
  kAll = 4,
};

/// Adds what a stroke, given as steno text, may sound like by the user's phonetics table. Adds
/// nothing when the table doesn't account for every key.
void ExpandStenoSpellings(std::string_view steno, StrokeReadings& readings, ReadingMode mode);

/// The steno text that the user's phonetics table gives for a typed letter; empty without a line
/// for it.
std::string StenoOfTypedLetter(char letter);

}  // namespace quorvex
