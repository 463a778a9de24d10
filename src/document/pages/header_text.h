#pragma once

#include <string>

#include "document/eng_doc.h"

namespace quorvex {

/// The number of the paragraph label with this text, which is added if the document doesn't have
/// it. Control characters in the text become blanks.
int FindOrAddLabel(CEngDoc& document, std::u16string text);

}  // namespace quorvex
