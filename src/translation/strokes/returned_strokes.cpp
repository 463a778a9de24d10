#include "translation/strokes/returned_strokes.h"

#include <algorithm>

namespace quorvex {

/// Remembers for whom the strokes were: another translation is for the same receivers. Where
/// strokes on and off the air come together, nobody gets what they mean.
void ReturnedStrokes::KeepAirMark(int strokes, AirMark mark) {
  const bool is_hidden = count_ > 0 && mark_ == AirMark::kOffAir;
  count_ += strokes;
  mark_ = is_hidden ? AirMark::kOffAir : mark;
}

AirMark ReturnedStrokes::TakeAirMark(int strokes, AirMark now) {
  if (count_ == 0) return now;
  const bool is_mixed = strokes > count_ && mark_ != now;
  count_ = std::max(count_ - strokes, 0);
  return is_mixed ? AirMark::kOffAir : mark_;
}

void ReturnedStrokes::LimitTo(int strokes) { count_ = std::min(count_, strokes); }

}  // namespace quorvex
