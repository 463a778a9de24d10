#pragma once

#include "editor/cursor_moves.h"
#include "editor/edit_session.h"

namespace quorvex {

// Marking blocks.

/// Begins a block with the word at the cursor, or adds the next word to it. Movements extend the
/// block from then on.
void MarkBlock(EditSession& edit);
/// Moves the cursor and marks what it passes.
void MarkAndMove(EditSession& edit, CursorMove move);
/// The fixed end of the block goes back by a word.
void MarkBack(EditSession& edit);
/// Marks the word at the cursor, as a double click does.
void MarkWord(EditSession& edit);

// The mouse.

/// Puts the cursor at a clicked place; with `extend` what lies between is marked.
void ClickAt(EditSession& edit, const CDocHandle& at, bool extend);
void DragTo(EditSession& edit, const CDocHandle& at);
/// The button was released: a block without text goes.
void EndDrag(EditSession& edit);

/// Deletes what is marked, as one step. Asks first when that is more than a few lines; false when
/// the user said no or nothing is marked.
bool DeleteBlock(EditSession& edit);

/// The two halves of it, for commands that do more in the same step.
bool ConfirmBlockDeletion(const EditSession& edit);
void EraseBlock(EditSession& edit);

}  // namespace quorvex
