#pragma once

#include "document/eng_doc.h"
#include "document/model/copied_paragraph.h"

namespace quorvex {

/// Removes strokes that would stand twice when a cut block is pasted. The cut has left them behind,
/// without text, and the block brings them again, as `copier` copies them.
void RemoveStrandedStrokes(CEngDoc& document, const CEngDoc& block, const StrokeCopier& copier);

}  // namespace quorvex
