#include "translation/strokes/returned_strokes.h"

#include <algorithm>
#include <cstdint>

namespace quorvex {

void ReturnedStrokes::FillUpTo(int strokes, AirMark mark) {
  if (strokes > std::ssize(marks_)) marks_.resize(strokes, mark);
}

AirMark ReturnedStrokes::Take(int strokes, AirMark now) {
  if (marks_.empty() || strokes == 0) return now;
  const auto end = marks_.begin() + std::min<std::ptrdiff_t>(strokes, std::ssize(marks_));
  const auto [least, most] = std::minmax_element(marks_.begin(), end);
  const std::uint16_t begun = marks_.front().switchings;
  const bool goes_on = strokes > std::ssize(marks_);
  const AirMark from = goes_on ? std::min(*least, now) : *least;
  const AirMark to = goes_on ? std::max(*most, now) : *most;
  marks_.erase(marks_.begin(), end);
  // Where strokes on and off the air come together, nobody gets what they mean. Those of an earlier
  // session become live text together with new ones, for whoever had the first one.
  return (from == to ? from : std::max(from, AirMark::kOffAir)).After(begun);
}

void ReturnedStrokes::LimitTo(int strokes) {
  if (strokes < std::ssize(marks_)) marks_.resize(strokes);
}

}  // namespace quorvex
