#pragma once

#include <string_view>

#include "editor/edit_session.h"

namespace quorvex {

// Typing where another member of a shared session types in the same moment, such as when both
// correct one word.

/// Whether the block's text is gone, or what has taken its place is still being typed.
bool HasBlockOfOthers(const EditSession& edit);
/// Clears such a block, and puts the cursor where its text began.
void LeaveBlockToOthers(EditSession& edit);

/// To be called before a character is typed behind the letters of a word. Where somebody else has
/// just typed the same one, the cursor goes behind it, and the word stands there once. False if the
/// character has yet to be typed: another word is one by itself, in front of theirs.
bool TypeLikeOthers(EditSession& edit, std::u16string_view word, char16_t character);

/// Whether a word at which somebody else still types ends in front of a place.
bool EndsWordOfOthers(const CDocHandle& at);
/// Whether the user is about to type directly behind such a word.
bool IsBehindWordOfOthers(const EditSession& edit);

/// Remembers where the user has typed or deleted, since letters of others may push the cursor.
void NoteOwnLetter(EditSession& edit);
/// Moves the cursor back behind the user's own letters when somebody else has cut the paragraph
/// there or closed the sentence, which has taken it along.
void ReturnBehindOwnLetter(EditSession& edit);

}  // namespace quorvex
