#pragma once

#include <string>

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;

/// Offers the likeliest other forms of a number, as CNumStr converts them.
void AddNumberForms(SuggestionList& list, const std::string& text, bool at_text_start,
                    const CUserSet& user);

}  // namespace quorvex
