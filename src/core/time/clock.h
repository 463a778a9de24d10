#pragma once

#include <chrono>
#include <cstdint>
#include <ctime>

#include "core/steno/steno.h"

namespace quorvex {

/// Tells the time: the steady clock for intervals, local time of day for stamps. Tests set both.
class Clock {
 public:
  virtual ~Clock() = default;
  virtual std::chrono::steady_clock::time_point Steady() const;
  virtual std::chrono::system_clock::time_point Now() const;

  /// The clock in use.
  static Clock& Get();
  /// Replaces the clock in use for as long as this object lives.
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

/// While one lives, local time goes on where the clock is set back or the time zone changes: what
/// people say is found by the order of its times. Steps of less than a second are followed.
class OngoingTime {
 public:
  OngoingTime();
  ~OngoingTime();
  OngoingTime(const OngoingTime&) = delete;
  OngoingTime& operator=(const OngoingTime&) = delete;
};

/// Now, in seconds since 1970.
std::time_t GetUnixTime();
/// Local date and time, counted from the beginning of 1970.
std::chrono::milliseconds GetLocalTime();
/// Local time of day in milliseconds, in steps of 10; starts again at midnight.
std::int32_t GetTimeOfDayMs();
StrokeTime GetLocalTimeBytes();

std::int32_t TimeBytesToMs(const StrokeTime& time);
/// Converts a time of day. A value that doesn't fit its byte loses its upper bits.
StrokeTime MsToTimeBytes(std::int32_t milliseconds);

/// Convert between hundredths of a second, 0 to 99, and frames, 0 to 29.
std::uint8_t HundredthsToFrames(int hundredths);
std::uint8_t FramesToHundredths(int frames);

}  // namespace quorvex
