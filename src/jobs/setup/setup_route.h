#pragma once

#include <cstddef>

#include "jobs/setup/setup_answers.h"

namespace quorvex {

/// The way through the pages of the document setup, which are known by their string ids: a menu
/// leads to five sections, each a chain of pages that the answers choose.
struct SetupRoute {
  int section = 0;         ///< what the menu offers
  int paragraph_kind = 0;  ///< what the menu of paragraphs offers
  std::size_t footer_line = 0;
  bool pitch_is_set = false;  ///< until then it is asked for before every section

  int Next(int page, const SetupAnswers& answers);
  int Previous(int page);
};

/// The length that a page's "Adjust" button changes; none for other pages.
Measure* FindMeasureOfPage(SetupAnswers& answers, int page);

}  // namespace quorvex
