#pragma once

#include "layout/pages/layout_context.h"

namespace quorvex {

/// Shows strokes that aren't translated yet behind the last text of the document.
void AddPendingText(const LayoutContext& context, Page& page);

}  // namespace quorvex
