#pragma once

#include "layout/pages/layout_context.h"

namespace quorvex {

enum class TextAlignment { kLeft = 0, kCentered = 1, kRight = 2, kJustified = 3 };  // as in formats

/// Moves the text units of a line, from `first_unit` on, to where the alignment wants them between
/// their left edge and `right`. Blanks at the line's end don't count. The last line of a justified
/// paragraph stays as it is. Returns how far the end of the text has moved.
int AlignText(const LayoutContext& context, PageLine& line, std::size_t first_unit,
              TextAlignment alignment, int right);

}  // namespace quorvex
