#pragma once

#include "translation/text/tran_state.h"

namespace quorvex::italian {

/// What "/?IT" parts and articles ask of the words behind them.
enum Register : int {
  kAsWritten = 0,
  kFeminineSingular = 1,
  kFemininePlural = 2,
  kMasculinePlural = 3,
  kPlural = 4,
};

/// Nouns and adjectives take the ending that an article or a number in front of them asks for, and
/// participles that of "siamo". A word that may be right as it stands stays.
void AgreeWord(CTranEntry& unit, TranState& state);

}  // namespace quorvex::italian
