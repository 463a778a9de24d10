#pragma once

#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// The number of the format with this name; -1 when there is none.
int FindPghFormatByName(const CEngDoc& document, std::u16string_view name);
/// The number of the format with these margins, in columns. If there is none, a copy of the user's
/// default format gets them.
int AddPghFormatFromSize(CEngDoc& document, int left, int right);
/// Whether what people say stands in paragraphs of this format, as opposed to "(Pause.)" or a
/// heading.
bool IsForTestimony(const CEngDoc& document, int format);

}  // namespace quorvex
