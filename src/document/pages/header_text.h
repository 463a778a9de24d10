#pragma once

#include <string>

#include "document/eng_doc.h"

namespace quorvex {

/// The number of the paragraph label with this text, added when the document has none. Characters
/// below the blank count as blanks.
int FindOrAddLabel(CEngDoc& document, std::u16string text);

}  // namespace quorvex
