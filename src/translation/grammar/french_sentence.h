#pragma once

#include <string>

#include "translation/text/tran_state.h"

namespace quorvex::french {

/// Reporters write endings alike that sound alike. This gives a word another ending, but only where
/// its neighbours leave no doubt: "il m'a dit", but "je dis"; "les témoins parlaient", but "l'un
/// des témoins parlait".
void AgreeWord(CTranEntry& unit, GrammarState& grammar);

/// Makes a suffix of the future or the conditional fit the subject of its verb.
void AgreeSuffix(std::string& suffix, const GrammarState& grammar);

/// Takes note of the beginning of a word that comes as a stroke of its own: "l'".
void FollowPrefix(const CTranEntry& unit, GrammarState& grammar);

}  // namespace quorvex::french
