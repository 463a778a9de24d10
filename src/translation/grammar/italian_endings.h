#pragma once

#include "translation/text/tran_state.h"

namespace quorvex::italian {

/// The form that a word has to have, as an article or the part "/?IT" of an entry before it says.
enum Register : int {
  kAsWritten = 0,
  kFeminineSingular = 1,
  kFemininePlural = 2,
  kMasculinePlural = 3,
  kPlural = 4,
};

/// Gives nouns and adjectives the ending that an article or a number in front of them asks for, and
/// participles the one that "siamo" asks for. A word that may be right as it stands stays.
void AgreeWord(CTranEntry& unit, TranState& state);

}  // namespace quorvex::italian
