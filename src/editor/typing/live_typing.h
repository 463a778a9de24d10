#pragma once

#include "editor/edit_session.h"

namespace quorvex {

// Keep text together that the user types at the end of a live transcript. Live text pushes the
// cursor along, but what is typed in one go stays in one piece, in front of the words that arrive
// meanwhile.

/// Remembers the place behind a character that was typed, or where one was erased.
void NoteTypingPlace(EditSession& edit);
/// To be called before the next such key: moves the cursor back to that place, unless some time has
/// passed.
void ReturnToTypingPlace(EditSession& edit);
/// Moves the cursor behind the words that were written since the last key. Keys that a stroke plays
/// belong there.
void StayBehindLiveText(EditSession& edit);

}  // namespace quorvex
