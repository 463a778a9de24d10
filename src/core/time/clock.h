#pragma once

#include <chrono>
#include <cstdint>
#include <ctime>

#include "core/steno/steno.h"

namespace quorvex {

/// Intervals are measured on the steady clock, stamps are local time of day. Tests set both.
class Clock {
 public:
  virtual ~Clock() = default;
  virtual std::chrono::steady_clock::time_point Steady() const;
  virtual std::chrono::system_clock::time_point Now() const;

  /// The clock that the program runs by.
  static Clock& Get();
  /// Puts another clock in place until the returned object dies.
  class Replacement {
   public:
    explicit Replacement(Clock& clock);
    ~Replacement();
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

   private:
    Clock* before_;
  };
};

inline constexpr std::int32_t kDayMs = 24 * 60 * 60 * 1000;

/// Now, in seconds since 1970.
std::time_t GetUnixTime();
/// Local time of day in milliseconds, in steps of 10; starts again at midnight.
std::int32_t GetTimeOfDayMs();
StrokeTime GetLocalTimeBytes();

std::int32_t TimeBytesToMs(const StrokeTime& time);
/// Bytes are cut, not clamped.
StrokeTime MsToTimeBytes(std::int32_t milliseconds);

/// Frames 0 to 29 for hundredths 0 to 99 and back.
std::uint8_t HundredthsToFrames(int hundredths);
std::uint8_t FramesToHundredths(int frames);

}  // namespace quorvex
