#pragma once

#include <functional>
#include <string>

#include "translation/text/tran_state.h"

namespace quorvex {

struct TranslationSettings;

/// Hears why a word came out as it did. The lines hold testimony, so they are nothing for the log.
using GrammarTrace = std::function<void(const std::string& line)>;

/// Gives a unit the French or Italian ending that the words before it ask for, and notes what it
/// asks of those that follow.
void ApplyGrammar(CTranEntry& unit, TranState& state, const TranslationSettings& settings,
                  const GrammarTrace& trace = {});

/// The word with an ending such as "^es".
std::string WithEnding(std::string_view word, std::string ending);

}  // namespace quorvex
