#pragma once

#include <string>
#include <vector>

#include "layout/page.h"

namespace quorvex {

/// What a line says, without labels and numbers, and where each character stands.
struct RunningText {
  explicit RunningText(const PageLine& line);

  std::u16string text;
  std::vector<int> places;  ///< left edges, then the end
};

}  // namespace quorvex
