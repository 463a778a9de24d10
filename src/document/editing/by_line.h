#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Makes a by-line such as "BY MR. JONES:" of an empty question beside a speaker, or of an empty
/// speaker's paragraph beside a question, by the user's template.
void InsertByLine(CDocHandle& at);

}  // namespace quorvex
