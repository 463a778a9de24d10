#include "layout/pages/running_text.h"

namespace quorvex {

RunningText::RunningText(const PageLine& line) {
  int end = 0;
  for (const CTextUnit& unit : line.units) {
    if (!unit.IsRunningText()) continue;
    for (std::size_t i = 0; i < unit.text.size(); ++i) places.push_back(unit.PlaceOf(i));
    text += unit.text;
    end = unit.right();
  }
  places.push_back(end);
}

}  // namespace quorvex
