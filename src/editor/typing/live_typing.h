#pragma once

#include "editor/edit_session.h"

namespace quorvex {

// Live text carries a cursor at the transcript's end along. What is typed there in one go stays
// together all the same, in front of the words that arrive meanwhile.

/// After a key that typed or erased a character.
void NoteTypingPlace(EditSession& edit);
/// Before such a key: back to where the one before it ended, unless that was a while ago.
void ReturnToTypingPlace(EditSession& edit);
/// Before the keys of a stroke: they belong behind the words written since the last key.
void StayBehindLiveText(EditSession& edit);

}  // namespace quorvex
