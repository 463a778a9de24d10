#pragma once

#include <string>

#include "translation/grammar/french_words.h"

// Endings that sound alike, and that the reporter therefore writes alike.

namespace quorvex::french {

/// A suffix of the future or the conditional, for the subject of its verb (a set of Flag).
void AgreeSuffix(std::string& suffix, int subject);

/// Gives the last word of the text the ending that its context asks for.
void AgreeWord(std::string& text, const Word& word, TranState& state);

}  // namespace quorvex::french
