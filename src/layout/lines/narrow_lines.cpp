#include "layout/lines/narrow_lines.h"

#include <algorithm>
#include <limits>

namespace quorvex {
namespace {

bool IsText(const CTextUnit& unit) { return unit.kind != kNumberUnit && unit.kind != kTimeUnit; }

}  // namespace

void Narrow(CTextUnit& unit, int percent) {
  unit.width = unit.width * percent / 100;
  unit.advance = unit.advance * percent / 100;
  for (int& end_of_character : unit.ends) end_of_character = end_of_character * percent / 100;
  unit.squeeze = unit.squeeze * percent / 100;
}

void NarrowWideLines(Page& page, int right) {
  for (PageLine& line : page.lines) {
    int left = std::numeric_limits<int>::max();
    int end = std::numeric_limits<int>::min();
    for (const CTextUnit& unit : line.units) {
      if (!IsText(unit)) continue;
      left = std::min(left, unit.x);
      end = std::max(end, unit.EndOfLetters());
    }
    if (end <= right || end <= left) continue;
    // However little room there is, something stays to be read.
    const int percent = std::clamp(100 * (right - left) / (end - left), 20, 100);
    const auto narrowed = [&](int x) { return left + (x - left) * percent / 100; };
    for (CTextUnit& unit : line.units) {
      if (!IsText(unit)) continue;
      const int right_edge = narrowed(unit.right());
      Narrow(unit, percent);
      unit.x = narrowed(unit.x);
      unit.width = right_edge - unit.x;  // units that touched still do
    }
    for (CharPlace& place : line.places) place.x = narrowed(place.x);
  }
}

}  // namespace quorvex
