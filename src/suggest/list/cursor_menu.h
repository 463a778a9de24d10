#pragma once

#include "suggest/list/cursor_situation.h"
#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;
class UntranAnalyzer;

/// Fills the list anew for a place in a transcript. What is likeliest to be wanted comes first.
void AnalyseCursor(SuggestionList& list, const CursorSituation& at, const CUserSet& user,
                   UntranAnalyzer& analyzer);

}  // namespace quorvex
