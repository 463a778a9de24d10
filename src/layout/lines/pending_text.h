#pragma once

#include <string>

#include "layout/pages/layout_context.h"

namespace quorvex {

/// Shows strokes that aren't translated yet behind the last text of the document, where they are
/// going to stand. Returns what belongs on the next page.
std::u16string AddPendingText(const LayoutContext& context, Page& page);
/// Shows such strokes on a page that has no other text.
void AddPendingText(const LayoutContext& context, Page& page, std::u16string words);

}  // namespace quorvex
