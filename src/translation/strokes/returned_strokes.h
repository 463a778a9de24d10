#pragma once

#include "document/model/air_marks.h"

namespace quorvex {

/// Knows for whom the text was that the first waiting strokes had before it was taken back: what
/// they become now is for the same receivers.
class ReturnedStrokes {
 public:
  /// Notes that more strokes have come back, whose text had this mark.
  void KeepAirMark(int strokes, AirMark mark);
  /// The same for those behind them, so that it is known for so many in all.
  void KeepAirMarkOfAll(int strokes, AirMark mark) {
    if (strokes > count_) KeepAirMark(strokes - count_, mark);
  }
  /// The mark for the text of the first strokes, while other text gets the mark `now`.
  AirMark TakeAirMark(int strokes, AirMark now);
  /// To be called when all but the first few have been deleted.
  void LimitTo(int strokes);

 private:
  int count_ = 0;
  AirMark mark_ = AirMark::kUnknown;
};

}  // namespace quorvex
