#pragma once

#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// A block that is cut may leave strokes behind, which have no text then. When it comes back with
/// its own, in the paragraphs `pasted`, those go: every stroke stands once.
void RemoveStrandedStrokes(CEngDoc& document, const std::vector<const CParagraph*>& pasted);

}  // namespace quorvex
