#pragma once

#include <string>

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;

/// Adds the likeliest other forms of a number. Their values are as CNumStr gives them.
void AddNumberForms(SuggestionList& list, const std::string& text, bool at_text_start,
                    const CUserSet& user);

}  // namespace quorvex
