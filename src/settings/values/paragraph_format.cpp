#include "settings/values/paragraph_format.h"

#include <algorithm>

namespace quorvex {

int CPghFormat::Margin(int twips, bool scaled) const {
  const int columns = twips / kTwipsPerColumn;
  return scaled && unit_factor_ != 0 ? columns * unit_factor_ : columns;
}

int CPghFormat::GetLeftIndent(int column) const { return std::max(GetMargin2() - column, 1); }

int CPghFormat::GetWrapColumn(bool first_line, int label_length) const {
  if (!first_line) return GetMargin1();
  if (format_.indent < 0) return GetMargin3();  // a label left of the paper isn't shown
  return std::max(GetMargin3(), GetMargin4() + label_length);
}

int CPghFormat::GetNextTabStop(int column, bool in_twips) const {
  for (const int stop : format_.tab_stops) {
    const int place = in_twips ? stop : stop / kTwipsPerColumn;
    if (place > column) return place;
  }
  return column;
}

}  // namespace quorvex
