#pragma once

#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Removes strokes that stand twice after a cut block was pasted. The cut may have left strokes
/// behind, without text; when the paragraphs `pasted` have brought them again, the old ones are
/// removed.
void RemoveStrandedStrokes(CEngDoc& document, const std::vector<const CParagraph*>& pasted);

}  // namespace quorvex
