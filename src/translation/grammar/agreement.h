#pragma once

#include <functional>
#include <string>

#include "translation/text/tran_state.h"

namespace quorvex {

struct TranslationSettings;

/// Gets a line for each word that agreement has changed. It holds testimony, so it is nothing for
/// the log.
using GrammarTrace = std::function<void(const std::string& line)>;

/// Gives a unit the French or Italian ending that the words before it ask for, and notes what it
/// asks of those that follow.
void ApplyGrammar(CTranEntry& unit, TranState& state, const TranslationSettings& settings,
                  const GrammarTrace& trace = {});

/// The word with an ending such as "^es".
std::string WithEnding(std::string_view word, std::string ending);

}  // namespace quorvex
