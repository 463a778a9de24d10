#pragma once

#include <vector>

#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// The six lines that a text box may have: 0 none, 1 single, 2 double.
struct TextBoxLines {
  int top = 0;
  int bottom = 0;
  int left = 0;
  int right = 0;
  int header = 0;  ///< between header and text
  int footer = 0;  ///< between text and footer

  bool operator==(const TextBoxLines&) const = default;
};

/// Rebuilds the box lines of a layout from its measures.
void SplitTextToLines(PageLayout& layout, const std::vector<PghFormatData>& formats,
                      const TextBoxLines& lines);

}  // namespace quorvex
