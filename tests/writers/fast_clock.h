#pragma once

#include <chrono>

#include "core/time/clock.h"

namespace quorvex {

/// A clock that runs five times as fast, so that tests needn't wait long for the pauses of a
/// machine.
class FastClock : public Clock {
 public:
  static constexpr int kSpeed = 5;

  /// The clock is never destroyed, since a writer that is closing may outlive its test.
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
