#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Sends a corrected paragraph to the realtime outputs anew, unless a translation is writing in it.
void RefreshOutputs(const CDocHandle& at);

}  // namespace quorvex
