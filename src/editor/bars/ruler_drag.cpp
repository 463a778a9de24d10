#include "editor/bars/ruler_drag.h"

#include <algorithm>
#include <cmath>

#include "editor/paragraphs/tab_stops.h"

namespace quorvex {

int RulerMark::PlaceIn(const PghFormatData& format) const {
  const int places[] = {format.left, format.left,  format.indent,
                        format.text, format.right, format.tab_stops[slot]};
  return places[kind];
}

RulerDrag::RulerDrag(const PghFormatData& format, RulerMark mark, const PageLayout& layout)
    : start_(format),
      format_(format),
      mark_(mark),
      unit_(std::max(layout.twips_per_unit, 1)),
      page_columns_(std::max(layout.page_width / unit_, 1)) {}

void RulerDrag::TrackTo(int twips, bool inside) {
  const auto column = static_cast<int>(std::lround(static_cast<double>(twips) / unit_));
  const int place = std::clamp(column, 0, page_columns_) * kTwipsPerColumn;
  // A line has to keep room for at least one letter.
  const auto before_right = [this](int wanted) {
    return std::max(std::min(wanted, start_.right - kTwipsPerColumn), 0);
  };
  switch (mark_.kind) {
    case RulerMark::kAllMargins:
      format_.indent = before_right(start_.indent + before_right(place) - start_.left);
      format_.text = before_right(start_.text + before_right(place) - start_.left);
      [[fallthrough]];
    case RulerMark::kLeft:
      format_.left = before_right(place);
      break;
    case RulerMark::kLabel:
      format_.indent = before_right(place);
      break;
    case RulerMark::kText:
      format_.text = before_right(place);
      break;
    case RulerMark::kRight:
      format_.right =
          std::max(place, std::max({start_.left, start_.indent, start_.text}) + kTwipsPerColumn);
      break;
    case RulerMark::kTab:
      format_.tab_stops[mark_.slot] = inside ? place : 0;
      break;
  }
}

void RulerDrag::WriteTo(PghFormatData& format) const {
  format.left = format_.left;
  format.indent = format_.indent;
  format.text = format_.text;
  format.right = format_.right;
  SetTabStops(format, {format_.tab_stops.begin(), format_.tab_stops.end()});
}

}  // namespace quorvex
