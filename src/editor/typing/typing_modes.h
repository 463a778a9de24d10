#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Letters and digits are typed as text until Return or Abort, though Letterkeys be on. When the
/// user has corrected the word at the cursor before, the same correction is offered.
void BeginTypeText(EditSession& edit);
/// Accepts an offered correction, or remembers what was typed in the place of the word.
void FinishTypeText(EditSession& edit);
/// Gives up what is going on: an offered correction, Type text, the block.
void AbortEditing(EditSession& edit);

/// Whether letterkeys are on: the user's setting, unless Type text suspends it.
bool AreLetterkeysOn(const EditSession& edit);
void ToggleLetterkeys(EditSession& edit);
void ToggleInsertMode(EditSession& edit);

}  // namespace quorvex
