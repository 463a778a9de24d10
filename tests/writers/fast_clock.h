#pragma once

#include <chrono>

#include "core/time/clock.h"

namespace quorvex {

/// Time passes five times as fast, so that tests need not sit out the silences of a machine.
class FastClock : public Clock {
 public:
  static constexpr int kSpeed = 5;

  /// Never goes away: a writer that takes its leave may outlive its test.
  static FastClock& Get() {
    static FastClock clock;
    return clock;
  }

  std::chrono::steady_clock::time_point Steady() const override {
    return start_ + kSpeed * (Clock::Steady() - start_);
  }

 private:
  const std::chrono::steady_clock::time_point start_ = Clock::Steady();
};

}  // namespace quorvex
