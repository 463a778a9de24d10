#include "writers/notes/repeated_strokes.h"

#include <algorithm>

#include "writers/writer_exchange.h"

namespace quorvex {
namespace {

/// How many of the last strokes of `before` stand in `added` right before `end`. Some may differ:
/// rules of misstrokes have changed those that were written live.
int CountRepeated(const std::vector<TimedStroke>& before, const std::vector<TimedStroke>& added,
                  int end) {
  const int most = std::min(static_cast<int>(before.size()), end);
  int same = 0;
  int repeated = 0;
  for (int i = 1; i <= most; ++i) {
    const bool is_same = before[before.size() - i].stroke.keys == added[end - i].stroke.keys;
    same += is_same;
    const bool come_again = same >= i - i / 8;
    if (is_same && come_again) repeated = i;
    if (i == kStrokesRemembered && !come_again) return 0;
  }
  // A phrase that is said every day is no morning.
  return repeated >= std::max(kStrokesRemembered, most / 2) ? repeated : 0;
}

}  // namespace

RepeatedStrokes FindRepeatedStrokes(const std::vector<TimedStroke>& before,
                                    const std::vector<TimedStroke>& added) {
  for (int end = static_cast<int>(added.size()); end > 0; --end) {
    if (const int count = CountRepeated(before, added, end)) return {end - count, count};
  }
  return {};
}

}  // namespace quorvex
