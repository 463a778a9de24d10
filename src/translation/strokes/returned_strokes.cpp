#include "translation/strokes/returned_strokes.h"

#include <algorithm>

namespace quorvex {

void ReturnedStrokes::FillUpTo(int strokes, AirMark mark) {
  if (strokes > std::ssize(marks_)) marks_.resize(strokes, mark);
}

/// Where strokes on and off the air come together, nobody gets what they mean.
AirMark ReturnedStrokes::Take(int strokes, AirMark now) {
  if (marks_.empty() || strokes == 0) return now;
  const AirMark first = marks_.front();
  const auto end = marks_.begin() + std::min<std::ptrdiff_t>(strokes, std::ssize(marks_));
  const bool is_mixed =
      std::any_of(marks_.begin(), end, [=](AirMark mark) { return mark != first; });
  const bool goes_on = strokes > std::ssize(marks_) && first != now;
  marks_.erase(marks_.begin(), end);
  return is_mixed || goes_on ? AirMark::kOffAir : first;
}

void ReturnedStrokes::LimitTo(int strokes) {
  if (strokes < std::ssize(marks_)) marks_.resize(strokes);
}

}  // namespace quorvex
