#pragma once

#include "suggest/list/cursor_situation.h"
#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;

/// Offers other ways to write a word: as a number, spelled right, joined, split or contracted.
void AddWordForms(SuggestionList& list, const WordSituation& at, bool is_typed,
                  const CUserSet& user);

}  // namespace quorvex
