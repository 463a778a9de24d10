#pragma once

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CDixDoc;
class EditSession;

/// Recent events that affect the suggestions and that the session doesn't know.
struct RecentWork {
  bool cursor_jumped = false;
  bool has_searched = false;
  bool is_playing = false;
};

/// Fills the list with suggestions for the cursor or the block. It stays empty at the end of live
/// text.
void SuggestAtCursor(SuggestionList& list, const EditSession& edit, CDixDoc* main_dictionary,
                     const RecentWork& recent = {});

}  // namespace quorvex
