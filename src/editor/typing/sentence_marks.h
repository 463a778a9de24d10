#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Ends the sentence at the cursor with ".", "?" or "-", whatever it ended with before.
void EndSentence(EditSession& edit, char16_t mark);

/// Binds the word at the cursor to the one before it, or the words of the block to each other.
void InsertLockspace(EditSession& edit);
void InsertTab(EditSession& edit);
/// The block keeps its capitals whatever is done around it. Without a block the two codes stand at
/// the cursor.
void MakeLiteral(EditSession& edit);

}  // namespace quorvex
