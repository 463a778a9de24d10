#pragma once

namespace quorvex {

class CEngDoc;

/// Whether a job has been begun: it needs no other title page.
bool HasText(const CEngDoc& document);

// The block that a session writes behind the testimony stands there until the job goes on: then it
// is taken out, and the next end writes it anew. One that somebody has changed stays.

/// Where the testimony ends before the block is written.
struct EndOfTestimony {
  int paragraph = 0;  ///< its id
  int letters = 0;    ///< of its text
};
EndOfTestimony FindEndOfTestimony(const CEngDoc& document);
/// What stands behind that place now is the block.
void RememberClosingBlock(CEngDoc& document, const EndOfTestimony& end);
/// False, and nothing changes, when the transcript doesn't end with the block as it was written.
bool TakeOutClosingBlock(CEngDoc& document);

}  // namespace quorvex
