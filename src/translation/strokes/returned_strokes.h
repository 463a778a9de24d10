#pragma once

#include <utility>
#include <vector>

#include "document/model/air_marks.h"

namespace quorvex {

/// Strokes whose text was taken back wait again before all others. This remembers for each whether
/// its text was on the air: what they become now is for the same receivers.
class ReturnedStrokes {
 public:
  ReturnedStrokes() = default;
  explicit ReturnedStrokes(std::vector<AirMark> marks) : marks_(std::move(marks)) {}

  /// Notes that more such strokes have come back, whose text had this mark.
  void PutBack(int strokes, AirMark mark) { marks_.insert(marks_.begin(), strokes, mark); }
  /// Notes the mark for further strokes, so that it is known for the first `strokes` in all.
  void FillUpTo(int strokes, AirMark mark);
  /// The mark for the text of the first strokes, which wait no more. `now` is the one that other
  /// text gets.
  AirMark Take(int strokes, AirMark now);
  /// To be called when all but the first few have been deleted.
  void LimitTo(int strokes);

  const std::vector<AirMark>& marks() const { return marks_; }

 private:
  std::vector<AirMark> marks_;
};

}  // namespace quorvex
