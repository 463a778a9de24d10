#include "core/findings.h"

#include <ranges>

namespace quorvex {

std::u16string Findings::FirstLines() const {
  std::u16string lines;
  for (const std::u16string& one : all | std::views::take(kMostNamed)) lines += u"\n    " + one;
  if (all.size() > kMostNamed) lines += u"\n    ...";
  return lines;
}

}  // namespace quorvex
