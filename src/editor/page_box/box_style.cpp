#include "editor/page_box/box_style.h"

#include <cstdlib>

#include "settings/values/paragraph_format.h"

namespace quorvex {

void SnapBoxLine(PageLayout& layout, int line) {
  BoxLine& own = layout.box_lines[line];
  for (const auto field : {&BoxLine::x, &BoxLine::y, &BoxLine::length}) {
    const int value = own.*field;
    int least = kTwipsPerColumn;
    for (const BoxLine& other : layout.box_lines) {
      if (&other == &own || other.orientation == 0) continue;
      if (field == &BoxLine::length && other.orientation != own.orientation) continue;
      if (const int distance = std::abs(other.*field - value); distance < least) {
        least = distance;
        own.*field = other.*field;
      }
    }
  }
}

void LinkBoxLines(PageLayout& layout, int line) {
  const BoxLine model = layout.box_lines[line];
  for (BoxLine& other : layout.box_lines) {
    other.thickness = model.thickness;
    other.separation = model.separation;
  }
}

}  // namespace quorvex
