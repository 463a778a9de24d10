#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Begins "Type text": until Return or Abort, letters and digits are typed as text, even if
/// Letterkeys is on. If the user has corrected the same word before, that correction is offered.
void BeginTypeText(EditSession& edit);
/// Ends "Type text". Accepts an offered correction, or remembers what was typed in place of the
/// word.
void FinishTypeText(EditSession& edit);
/// Cancels an offered correction, "Type text" or the block.
void AbortEditing(EditSession& edit);

/// Whether letterkeys are in effect: the user has turned them on, and "Type text" doesn't suspend
/// them.
bool AreLetterkeysOn(const EditSession& edit);
void ToggleLetterkeys(EditSession& edit);
void ToggleInsertMode(EditSession& edit);

}  // namespace quorvex
