#pragma once

#include "editor/edit_session.h"

namespace quorvex {

// Keys that delete text, and Return, which ends a piece of typing.

/// Ends what is being typed, begins a paragraph at the document's end, or goes to the next line. On
/// an attachment it first offers to open the file.
void PressReturn(EditSession& edit);
void PressBackspace(EditSession& edit);
/// Deletes the block, or the character at the cursor. Never the end of a paragraph.
void PressDelete(EditSession& edit);

void DeleteWord(EditSession& edit);
void DeleteLine(EditSession& edit);
void DeleteToEndOfLine(EditSession& edit);
void DeleteToEndOfParagraph(EditSession& edit);

/// Appends the paragraph to the one before it and spaces the sentences.
void JoinParagraph(EditSession& edit);

}  // namespace quorvex
