#pragma once

#include "core/time/clock.h"

namespace quorvex {

/// Replaces the program's clock as long as this object lives. Time only passes when a test moves
/// it.
class FakeClock : public Clock {
 public:
  /// Starts on 1 March 2026 at 09:00:00 local time.
  FakeClock();

  std::chrono::steady_clock::time_point Steady() const override { return steady_; }
  std::chrono::system_clock::time_point Now() const override { return now_; }

  /// Lets time pass on both clocks.
  void Advance(std::chrono::milliseconds time) {
    steady_ += time;
    now_ += time;
  }
  /// Sets the time of day as a user would, which must not affect intervals.
  void SetTimeOfDay(int hour, int minute, int second = 0, int milliseconds = 0);
  void SetNow(std::chrono::system_clock::time_point now) { now_ = now; }

 private:
  std::chrono::steady_clock::time_point steady_{std::chrono::hours(1)};
  std::chrono::system_clock::time_point now_;
  Replacement replacement_{*this};
};

}  // namespace quorvex
