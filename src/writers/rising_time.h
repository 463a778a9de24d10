#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "core/steno/steno.h"

namespace quorvex {

/// Makes the times of a writer's strokes rise. Strokes of a burst share a time, clocks are set back
/// and machines repeat themselves, but the order of strokes must show in their times.
class RisingTime {
 public:
  /// Lets the first stroke follow the last one of an interrupted session. After a longer break it
  /// has nothing to do with that.
  void GoOnBehind(const StrokeTime& last);
  /// The time itself, or a tenth of a second after the stroke before when it isn't later. Midnight
  /// is no step back: of two ways round the clock, the shorter one is meant.
  StrokeTime Next(const StrokeTime& time);
  /// The time for a stroke that is being written now: the present, or a hundredth of a second
  /// behind the stroke before when that is later.
  StrokeTime Now() { return Live(0); }
  /// The time for one of several strokes that have come at once. `following` more come behind it,
  /// and the last one gets the present.
  StrokeTime Live(std::int64_t following);
  /// The same after a break: such strokes begin right behind the last one before it, a tenth of a
  /// second apart, and closer only where they would run past the present.
  StrokeTime Missed(std::int64_t following);

 private:
  /// The time from the last stroke to the present; nothing without a last stroke that counts.
  std::optional<std::int32_t> SinceLast(std::int32_t now) const;
  StrokeTime Take(std::int32_t ms);

  std::optional<std::int32_t> last_;
  std::chrono::milliseconds arrived_{};  ///< local time
};

}  // namespace quorvex
