#include "layout/text_measurer.h"

namespace quorvex {

std::vector<int> FixedPitchMeasurer::Measure(const CTextUnit& unit) const {
  std::vector<int> ends;
  ends.reserve(unit.text.size());
  for (std::size_t i = 1; i <= unit.text.size(); ++i) {
    ends.push_back(static_cast<int>(i) * character_width_);
  }
  return ends;
}

}  // namespace quorvex
