#pragma once

#include "editor/edit_session.h"

namespace quorvex {

// Live text carries a cursor at the transcript's end along. What is typed there in one go stays
// together all the same, in front of the words that arrive meanwhile.

/// Notes the place after a key that typed or erased a character.
void NoteTypingPlace(EditSession& edit);
/// Goes back, before such a key, to where the one before it ended, unless that was a while ago.
void ReturnToTypingPlace(EditSession& edit);
/// Goes behind the words written since the last key: that is where the keys of a stroke belong.
void StayBehindLiveText(EditSession& edit);

}  // namespace quorvex
