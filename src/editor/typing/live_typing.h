#pragma once

#include "editor/edit_session.h"

namespace quorvex {

// Keep text together that the user types at the end of a live transcript. Live text pushes the
// cursor along, but what is typed in one go stays in one piece, in front of the words that arrive
// meanwhile.

/// Remembers the place behind a character that was typed, or where one was erased.
void NoteTypingPlace(EditSession& edit);
/// To be called before each such key: moves the cursor back to that place. If there is none, some
/// time has passed, or the user may have written strokes himself since, the typing begins behind
/// all that was written so far.
void FindTypingPlace(EditSession& edit);
/// The same for a character that will be typed there.
void FindTypingPlace(EditSession& edit, char16_t character);
/// Moves the cursor behind the words that were written since the last key. Keys that a stroke plays
/// belong there.
void StayBehindLiveText(EditSession& edit);

}  // namespace quorvex
