#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Removes strokes that would stand twice when a cut block is pasted. The cut has left them behind,
/// without text, and the block brings them again.
void RemoveStrandedStrokes(CEngDoc& document, const CEngDoc& block);

}  // namespace quorvex
