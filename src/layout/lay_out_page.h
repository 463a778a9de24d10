#pragma once

#include <vector>

#include "document/model/doc_handle.h"
#include "layout/layout_options.h"
#include "layout/page.h"
#include "layout/text_measurer.h"

namespace quorvex {

/// The page whose first line holds the position. Nothing else is needed to draw it, to send it to a
/// printer or to write it as text, and doing so changes nothing.
Page LayOutPage(const CDocHandle& at, const LayoutOptions& options, const TextMeasurer& measurer);

/// What a window of this height shows when the line of `top` is its first: as many pages as fit,
/// each with its `top`. The first one begins above the window when that line isn't its first.
std::vector<Page> LayOutScreen(const CDocHandle& top, int height, const LayoutOptions& options,
                               const TextMeasurer& measurer);

/// Where the first page begins: print commands, headers and footers in front of the text are
/// passed, comments aren't when they are shown.
TextPosition FindFirstPage(CEngDoc& document, const LayoutOptions& options);

/// The page and line by which a cursor's place is cited. The number that a print command gives its
/// page holds for the command itself, too.
PagePosition GetPositionOnPage(const CDocHandle& at);

/// Moves `at` to a position that has been kept as a value. False when its paragraph is gone.
bool MoveTo(CDocHandle& at, const TextPosition& position);

}  // namespace quorvex
