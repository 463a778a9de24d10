#include "document/model/stroke_units.h"

#include <algorithm>

namespace quorvex {

int StrokeUnits::FindStroke(int n) const {
  if (uncounted_ == 0) return std::clamp(n, 0, size());
  int i = 0;
  for (;; ++i) {
    while (i < size() && !units_[i].IsCounted()) ++i;
    if (i == size() || n-- <= 0) return i;
  }
}

void StrokeUnits::Replace(int index, int count, const ParagraphUnit* units, int new_count) {
  const auto uncounted = [](const ParagraphUnit& unit) { return !unit.IsCounted(); };
  const auto from = units_.begin() + index;
  uncounted_ -= static_cast<int>(std::count_if(from, from + count, uncounted));
  uncounted_ += static_cast<int>(std::count_if(units, units + new_count, uncounted));

  const int overwritten = std::min(count, new_count);
  std::copy(units, units + overwritten, from);
  if (count > overwritten) {
    units_.erase(from + overwritten, from + count);
  } else {
    units_.insert(from + overwritten, units + overwritten, units + new_count);
  }
}

StrokeUnits::Match StrokeUnits::Find(std::string_view keys, int from) const {
  const int wanted = static_cast<int>(StrokeCount(keys));
  int stroke = std::max(from, 0);
  for (int start = FindStroke(stroke); start < size(); ++start) {
    if (!units_[start].IsCounted()) continue;
    int matched = 0;
    int i = start;
    for (; i < size() && matched < wanted; ++i) {
      if (!units_[i].IsCounted()) continue;
      if (units_[i].keys != KeysAt(keys, matched)) break;
      ++matched;
    }
    if (matched == wanted || i == size()) return {stroke, matched};
    ++stroke;
  }
  return {};
}

}  // namespace quorvex
