#pragma once

#include "document/model/air_marks.h"

namespace quorvex {

/// Strokes whose text was taken back wait again before all others. This remembers whether their
/// text was on the air: what they become now is for the same receivers.
class ReturnedStrokes {
 public:
  /// Notes that more such strokes have come back, whose text had this mark.
  void KeepAirMark(int strokes, AirMark mark);
  /// Notes the mark for further strokes, so that it is known for the first `strokes` in all.
  void KeepAirMarkOfAll(int strokes, AirMark mark) {
    if (strokes > count_) KeepAirMark(strokes - count_, mark);
  }
  /// The mark for the text of the first strokes. `now` is the one that other text gets.
  AirMark TakeAirMark(int strokes, AirMark now);
  /// To be called when all but the first few have been deleted.
  void LimitTo(int strokes);

 private:
  int count_ = 0;
  AirMark mark_ = AirMark::kUnknown;
};

}  // namespace quorvex
