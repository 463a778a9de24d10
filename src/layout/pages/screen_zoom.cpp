#include "layout/pages/screen_zoom.h"

#include <algorithm>

#include "settings/values/page_measures.h"

namespace quorvex {

int GetZoom(const ColorScheme& scheme, const PageLayout& layout, int window_width,
            int window_height) {
  constexpr int kTextWidth = 1;
  constexpr int kPageWidth = 2;
  constexpr int kPageLength = 3;
  int pixels = window_width;
  int twips = 0;
  switch (scheme.zoom_type) {
    case kTextWidth:
      twips = layout.page_width - layout.left_offset - layout.line_number_margin - kTwipsPerInch;
      break;
    case kPageWidth:
      twips = layout.page_width;
      break;
    case kPageLength:
      twips = layout.page_length;
      pixels = window_height;
      break;
    default:
      return std::clamp(scheme.zoom, 10, 1000);
  }
  return std::clamp(pixels * 100 / std::max(twips / 14, 1), 10, 1000);
}

}  // namespace quorvex
