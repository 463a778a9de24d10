#pragma once

#include <vector>

#include "settings/values/page_layout.h"

namespace quorvex {

/// Where a line of a printed score stands: in twips from the sheet's left edge and down from the
/// heading, on a page counted from 0.
struct ScoreLinePlace {
  int page = 0;
  int x = 0;
  int y = 0;

  bool operator==(const ScoreLinePlace&) const = default;
};

/// The places of `count` lines, which run down the page, then in its next column, then on to the
/// next page.
std::vector<ScoreLinePlace> PlaceScoreLines(int count, int column_width, int line_height,
                                            const PageLayout& page);

}  // namespace quorvex
