#pragma once

#include <string>

#include "document/model/paragraph_content.h"

namespace quorvex {

class CEngDoc;

/// Whether a job has been begun: it needs no other title page.
bool HasText(const CEngDoc& document);

// The block that a session writes behind the testimony stands there until the job goes on: then it
// is taken out, and the next end writes it anew. One that somebody has changed stays.

/// The transcript's last paragraph before the block is written.
struct EndOfTestimony {
  int paragraph = 0;    ///< its id
  std::u16string text;  ///< without codes
  int length = 0;       ///< with them
  int last_type = 0;    ///< its last letter's kind
  ParagraphAttributes attributes;
};
EndOfTestimony FindEndOfTestimony(const CEngDoc& document);
/// What stands behind that now is the block.
void RememberClosingBlock(CEngDoc& document, const EndOfTestimony& end);
/// False, and nothing changes, when the transcript doesn't end with the block as it was written.
bool TakeOutClosingBlock(CEngDoc& document);

}  // namespace quorvex
