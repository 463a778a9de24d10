#pragma once

#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// -1 when no format has this name.
int FindPghFormatByName(const CEngDoc& document, std::u16string_view name);
/// The format with these margins, in columns. A copy of the user's default format is added when
/// there is none.
int AddPghFormatFromSize(CEngDoc& document, int left, int right);

}  // namespace quorvex
