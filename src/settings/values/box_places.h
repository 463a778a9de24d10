#pragma once

#include <vector>

#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// Where the program puts the lines of the box around a page. A running header moves the text below
/// it, so these are places that no letter reaches, with a header or without.
struct BoxPlaces {
  int left = 0;
  int right = 0;
  int top = 0;
  int header = 0;
  int footer = 0;
  int bottom = 0;
};

BoxPlaces GetBoxPlaces(const PageLayout& layout, const std::vector<PghFormatData>& formats);

/// Moves the box lines along after the measures of a layout have changed from `before`. Only those
/// that stood at the places for the old measures move; lines that somebody has drawn elsewhere
/// stay.
void MoveBoxAlong(PageLayout& layout, const PageLayout& before,
                  const std::vector<PghFormatData>& formats);

}  // namespace quorvex
