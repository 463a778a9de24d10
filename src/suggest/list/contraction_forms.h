#pragma once

#include <string>
#include <vector>

#include "suggest/list/suggestion_list.h"

namespace quorvex {

struct Contraction;

/// Adds what the word expands to, what it contracts to with the next one, or its stem. The user's
/// list comes before the rules of English.
void AddContractionForms(SuggestionList& list, const std::string& word, const std::string& next,
                         const std::vector<Contraction>& contractions);

}  // namespace quorvex
