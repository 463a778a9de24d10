#pragma once

#include <string>

#include "translation/text/tran_state.h"

namespace quorvex::french {

/// Endings that sound alike are written alike by reporters. A word gets another one only where its
/// neighbours leave no doubt: "il m'a dit", but "je dis"; "les témoins parlaient", but "l'un des
/// témoins parlait".
void AgreeWord(CTranEntry& unit, GrammarState& grammar);

/// A suffix of the future or the conditional, for the subject of its verb.
void AgreeSuffix(std::string& suffix, const GrammarState& grammar);

/// The beginning of a word that comes as a stroke of its own: "l'".
void FollowPrefix(const CTranEntry& unit, GrammarState& grammar);

}  // namespace quorvex::french
