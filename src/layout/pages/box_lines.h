#pragma once

#include <optional>
#include <span>

#include "layout/page.h"
#include "settings/values/page_layout.h"

namespace quorvex {

/// A line of the text box that the mouse holds, and the end of it.
struct HeldBoxLine {
  int line = -1;
  bool far_end = false;  ///< the right or lower one
};

/// The line under a place in the window, with some room around it.
std::optional<HeldBoxLine> FindBoxLine(std::span<const Page> pages, int x, int y);

/// Moves a line by its held end. Lines that meet there come along, unless one of the two floats.
void DragBoxLine(PageLayout& layout, const HeldBoxLine& held, int dx, int dy);

}  // namespace quorvex
