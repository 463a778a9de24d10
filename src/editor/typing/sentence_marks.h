#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Ends the sentence at the cursor with ".", "?" or "-", whatever it ended with before.
void EndSentence(EditSession& edit, char16_t mark);

/// Binds the word at the cursor to the one before it, or the words of the block to each other.
void InsertLockspace(EditSession& edit);
void InsertTab(EditSession& edit);
/// Puts the codes for literal text around the block, which keeps its capitals from then on. Without
/// a block, both codes are inserted at the cursor.
void MakeLiteral(EditSession& edit);

}  // namespace quorvex
