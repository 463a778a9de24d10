#pragma once

#include "document/model/air_marks.h"

namespace quorvex {

/// The first strokes that wait may have had a text, which was taken back. What they become now is
/// for the same receivers.
class ReturnedStrokes {
 public:
  /// More have come back, whose text had this mark.
  void KeepAirMark(int strokes, AirMark mark);
  /// The mark for the text of the first strokes, while other text gets the mark `now`.
  AirMark TakeAirMark(int strokes, AirMark now);
  /// Those behind the first few have been deleted.
  void LimitTo(int strokes);

 private:
  int count_ = 0;
  AirMark mark_ = AirMark::kUnknown;
};

}  // namespace quorvex
