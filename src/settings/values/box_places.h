#pragma once

#include <vector>

#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// Where the lines of a text box stand by themselves. A running header moves all that is below it,
/// so these are places that no letter reaches with a header or without one.
struct BoxPlaces {
  int left = 0;
  int right = 0;
  int top = 0;
  int header = 0;
  int footer = 0;
  int bottom = 0;
};

BoxPlaces GetBoxPlaces(const PageLayout& layout, const std::vector<PghFormatData>& formats);

/// To be called when a layout has other measures than `before`: lines that stood where the old ones
/// had put them move along. What somebody has drawn stays.
void MoveBoxAlong(PageLayout& layout, const PageLayout& before,
                  const std::vector<PghFormatData>& formats);

}  // namespace quorvex
