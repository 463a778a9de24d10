#pragma once

#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// Gives the text of the block this kind (TextRunType). Does nothing without a block.
void SetBlockTextType(EditSession& edit, int type);
/// Asks for a kind of text and gives it to the block, or to the run of text at the cursor.
void AskAndSetTextType(EditSession& edit);

/// Makes a caption script: every sentence of the block, or of the whole transcript, becomes a
/// paragraph of its own.
void FormatScriptParagraphs(EditSession& edit);

/// Asks which of these functions, or quoting, the user wants and runs it.
void RunDocumentUtility(EditSession& edit);

/// The whole text as readers see it. Each paragraph has a line break and its label in front.
std::u16string GetDocumentText(const CEngDoc& document);
/// The paragraph's text with numbers for its codes and layout characters: "<1>Good<16>day".
std::u16string GetHiddenText(const CParagraph& paragraph);

}  // namespace quorvex
