#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Where an empty question stands beside a speaker, or the other way round, the empty paragraph
/// becomes a by-line of the user's template: "BY MR. JONES:".
void InsertByLine(CDocHandle& at);

}  // namespace quorvex
