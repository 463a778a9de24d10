#pragma once

#include <string>
#include <vector>

#include "suggest/list/suggestion_list.h"

namespace quorvex {

struct Contraction;

/// Offers the long form of a contraction, the contraction of the word with the next one, or the
/// word without its ending. The user's list of contractions comes before the rules of English.
void AddContractionForms(SuggestionList& list, const std::string& word, const std::string& next,
                         const std::vector<Contraction>& contractions);

}  // namespace quorvex
