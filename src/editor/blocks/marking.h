#pragma once

#include "editor/cursor_moves.h"
#include "editor/edit_session.h"

namespace quorvex {

// Commands and mouse actions that mark or delete a block.

/// Begins a block with the word at the cursor, or adds the next word to it. Movements extend the
/// block from then on.
void MarkBlock(EditSession& edit);
/// Moves the cursor and marks what it passes.
void MarkAndMove(EditSession& edit, CursorMove move);
/// Moves the fixed end of the block back by one word.
void MarkBack(EditSession& edit);
/// Marks the word at the cursor, as a double click does.
void MarkWord(EditSession& edit);

// Mouse actions.

/// Moves the cursor to the place of a click. With `extend`, the text in between is marked.
void ClickAt(EditSession& edit, const CDocHandle& at, bool extend);
void DragTo(EditSession& edit, const CDocHandle& at);
/// Called when the button is released. A block without text is cleared.
void EndDrag(EditSession& edit);

/// For commands that would take what stands at the cursor when nothing is marked: drops a block
/// whose text a delete stroke has taken back. False if there is none.
bool DropLostBlock(EditSession& edit);
/// Deletes the block as one step. If it is longer than a few lines, the user is asked first. False
/// when he has said no or there is no block.
bool DeleteBlock(EditSession& edit);

/// Asks as DeleteBlock does, for commands that do more in the same step.
bool ConfirmBlockDeletion(const EditSession& edit);
/// Makes room, within a command, for what is written in the place of the block. If only a label was
/// marked, nothing goes: whoever it names says that, too.
void EraseForWriting(EditSession& edit);

}  // namespace quorvex
