#pragma once

#include "layout/page.h"

namespace quorvex {

/// Narrows a unit to a percentage of its width. Its left edge stays.
void Narrow(CTextUnit& unit, int percent);

/// Narrows the letters of lines whose text ends right of `right`: the paper's edge, or that of a
/// column on a sheet with several pages. Line numbers and times stay as they are, and so does a
/// line's left edge.
void NarrowWideLines(Page& page, int right);

}  // namespace quorvex
