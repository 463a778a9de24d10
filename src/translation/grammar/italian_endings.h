#pragma once

#include "translation/entries/tran_entry.h"

namespace quorvex::italian {

/// What entries say of the words that follow them ("/?ITF"): GrammarState::register_mark.
enum Register : int { kAsWritten, kFeminineSingular, kFemininePlural, kMasculinePlural, kPlural };

/// Gives a noun or adjective the ending of the register, if that is a word. A verb in the plural
/// changes the register.
void AgreeWord(CTranEntry& unit, int& register_mark);

}  // namespace quorvex::italian
