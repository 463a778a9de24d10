#pragma once

#include <optional>
#include <string>

#include "document/model/doc_handle.h"
#include "document/model/paragraph_content.h"

namespace quorvex {

class CEngDoc;

/// Whether the transcript holds anything yet. Once it does, it needs no other title page.
bool HasText(const CEngDoc& document);

// The user's closing block is written behind the testimony when a session ends. When the job goes
// on, the block is taken out, and the next end writes it anew. One that somebody has changed stays.

/// What the last paragraph of testimony was like before the closing block was written behind it.
struct EndOfTestimony {
  int paragraph = 0;    ///< its id
  std::u16string text;  ///< without codes
  int length = 0;       ///< of the text with its codes
  int last_type = 0;    ///< the kind of text that its last letter is
  ParagraphAttributes attributes;
};
EndOfTestimony FindEndOfTestimony(const CEngDoc& document);
/// Keeps in the transcript that all that now stands behind `end` is the closing block.
void RememberClosingBlock(CEngDoc& document, const EndOfTestimony& end);
/// Where the closing block begins; nothing unless it stands there as it was written.
std::optional<CDocHandle> FindClosingBlock(CEngDoc& document);
/// Deletes the closing block. False when the transcript doesn't end with the block as it was
/// written; its text then stays as it is.
bool TakeOutClosingBlock(CEngDoc& document);

}  // namespace quorvex
