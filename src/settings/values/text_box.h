#pragma once

#include <vector>

#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// The six lines that the box around a page's text may have. Each is 0 none, 1 single or 2 double.
struct TextBoxLines {
  int top = 0;
  int bottom = 0;
  int left = 0;
  int right = 0;
  int header = 0;  ///< between header and text
  int footer = 0;  ///< between text and footer

  bool operator==(const TextBoxLines&) const = default;
};

/// Draws the box anew: replaces the box lines of a layout by `lines`, placed by its measures.
void SplitTextToLines(PageLayout& layout, const std::vector<PghFormatData>& formats,
                      const TextBoxLines& lines);

}  // namespace quorvex
