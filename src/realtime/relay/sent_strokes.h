#pragma once

#include <vector>

namespace quorvex {

/// Which of the last strokes a station has got that translates them itself. It gets none that is
/// written while output is off. But a delete stroke is for whoever has the stroke that it takes
/// back: otherwise a word on the record would go there in place of one that was never sent.
class SentStrokes {
 public:
  /// Whether the station gets the next stroke.
  bool Add(bool is_on);
  /// Whether it gets the next one, which takes back the last one that still stands.
  bool TakeBack(bool is_on);
  /// Whether the last one that still stands wasn't sent.
  bool LacksLast() const { return !is_sent_.empty() && !is_sent_.back(); }

 private:
  std::vector<bool> is_sent_;  ///< for each of the last strokes that still stand
};

}  // namespace quorvex
