#pragma once

#include <string>
#include <string_view>

#include "core/numbers/number_reader.h"
#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// The last word before a number, in small letters.
std::string WordBefore(const TranState& state);

/// What has been said of a date before a number. Whoever was asked for the time names an hour, and
/// whoever was asked for an amount doesn't, unless something has happened then.
DatePlace PlaceOfNumber(const TranState& state, const CTranEntry& next);

/// Whether it is a name: "Main", "Americans", but not "I".
bool IsName(const CTranEntry& unit);

/// Whether it names a measure: "minutes", "milligram", "amps".
bool NamesMeasure(const CTranEntry& unit);

/// Whether it is one of "seconds" to "years".
bool NamesTime(const CTranEntry& unit);

/// Whether quantities are said of the word: "people", "cases", "feet".
bool NamesSeveral(const CTranEntry& unit);

/// What the words behind a number count.
enum class Counted {
  kNothing,
  kThings,   ///< "people", "of them"
  kMeasure,  ///< "dollars", "miles"
  kSize,     ///< "dollar" and "mile" in front of the things that have this size
};

Counted WhatIsCounted(const Amount& amount, const CTranEntry& next, const TranState& state);

/// "nines" and "fourths"
bool NamesNumbers(const CTranEntry& unit);

/// "seventeen fifty an hour", "two fifty each"
bool IsRate(const CTranEntry& next);

/// Whether a number tells no hour, whatever it looks like: it counts something, is a price or
/// stands beside such a number: "between one forty and one fifty people".
bool IsSaidAmount(std::string_view number, const CTranEntry& next, const TranState& state);

/// Whether the number in front of `next` counts something even behind "page" and "exhibit". Other
/// words in "s" may be verbs there: "exhibit two shows".
bool IsSurelyCounted(std::string_view number, const CTranEntry& next);

/// Whether the first number behind "page" is that of the page, and another one counts what follows.
bool BearsLabel(const CTranEntry& next, const TranState& state);

/// Whether a number stands behind "room" or "units".
bool IsBehindNoun(const TranState& state);

/// Whether a number stands behind a name: "Interstate", "Dodge", but not the "Around" that begins a
/// sentence.
bool IsBehindName(const TranState& state);

/// Whether a number stands behind "Highway" or "room", or answers a question for such a number.
bool IsBehindNumberedThing(const TranState& state);

/// Whether a number stands behind those or "his badge number is".
bool IsBehindCodeName(const TranState& state);

/// Whether the text before a number names something that has digits: "unit five six" and "Highway
/// five two", but not "the motion passed five two" and "copy, ten four".
bool BearsDigits(const TranState& state);

}  // namespace quorvex
