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
  /// The time itself, or a tenth of a second after the stroke before when it isn't later. Midnight
  /// is no step back: of two ways round the clock, the shorter one is meant.
  StrokeTime Next(const StrokeTime& time);

 private:
  std::optional<std::int32_t> last_;
  std::chrono::steady_clock::time_point arrived_;
};

}  // namespace quorvex
