#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/model/doc_handle.h"
#include "layout/page.h"

namespace quorvex {

// What stands where on finished pages. Places are twips in the window that shows the pages: from
// its left edge and from its top.

/// The line at this height; none between pages.
const PageLine* FindLineAt(std::span<const Page> pages, int y);

/// Where a click puts the cursor: on the last character that begins left of it. A click left of a
/// paragraph's text goes before the paragraph's start. None where there is no text line.
std::optional<TextPosition> HitTest(std::span<const Page> pages, int x, int y);

/// With a height of 0 the caret is as high as the line, with a width of 0 a hairline.
struct CaretSize {
  int width = 20;
  int height = 0;
};
/// The caret of the view's settings; letterkeys have one of their own.
CaretSize GetCaretSize(const ColorScheme& scheme, bool letterkeys);

struct Caret {
  PageRect area;
  int column = 0;  ///< characters from the text's left edge
  int line_top = 0;
};
/// The caret for a position; none when that isn't on these pages. Before a paragraph's start the
/// caret covers the label.
std::optional<Caret> CaretAt(std::span<const Page> pages, const TextPosition& at, CaretSize size);

/// The stretches to highlight for a block, one a line.
std::vector<PageRect> BlockAreas(std::span<const Page> pages, const CDocHandle& start,
                                 const CDocHandle& end);

}  // namespace quorvex
