#pragma once

#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// Makes the block text of one kind (TextRunType). Nothing happens without a block.
void SetBlockTextType(EditSession& edit, int type);
/// Asks for the kind first. Without a block it is for the run of text that the cursor stands in.
void AskAndSetTextType(EditSession& edit);

/// Every sentence of the block, or of the whole transcript, becomes a paragraph: a caption script.
void FormatScriptParagraphs(EditSession& edit);

/// Asks which of these, or quoting, it is to be.
void RunDocumentUtility(EditSession& edit);

/// All that a reader sees: each paragraph behind a line break and its label.
std::u16string GetDocumentText(const CEngDoc& document);
/// The paragraph with its codes and layout characters as numbers: "<1>Good<16>day".
std::u16string GetHiddenText(const CParagraph& paragraph);

}  // namespace quorvex
