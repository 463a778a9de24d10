#pragma once

#include <algorithm>

#include "settings/values/page_layout.h"

namespace quorvex {

/// How printed notes fill a page: below a heading, in as many columns as fit. All in twips.
struct NotesPage {
  static constexpr int kHeadingLines = 2;
  static constexpr int kBottomMargin = 1440;
  static constexpr int kRightMargin = 400;

  NotesPage(const PageLayout& layout, int column_width, int line_height)
      : lines(std::max(
            (layout.page_length - kBottomMargin) / std::max(line_height, 1) - kHeadingLines + 1,
            1)),
        columns(std::max(
            (layout.page_width - kRightMargin - layout.left_offset) / std::max(column_width, 1),
            1)) {}

  int lines;  ///< of a column
  int columns;
};

}  // namespace quorvex
