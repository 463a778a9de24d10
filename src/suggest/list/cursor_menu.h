#pragma once

#include "suggest/list/cursor_situation.h"
#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;
class UntranAnalyzer;

/// Fills the list anew with the choices for a place in a transcript, the likeliest first.
void AnalyseCursor(SuggestionList& list, const CursorSituation& at, const CUserSet& user,
                   UntranAnalyzer& analyzer);

}  // namespace quorvex
