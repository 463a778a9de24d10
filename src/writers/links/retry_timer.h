#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <iterator>

namespace quorvex {

/// When to try again what has failed: almost at once, and later never so seldom that somebody who
/// is back misses a sentence.
class RetryTimer {
 public:
  using Time = std::chrono::steady_clock::time_point;

  bool IsDue(Time now) const { return now >= next_; }
  /// Notes a failure, and returns the time to wait.
  std::chrono::milliseconds Failed(Time now) {
    using std::chrono::milliseconds;
    constexpr milliseconds kWaits[] = {milliseconds(250), milliseconds(1000), milliseconds(1500)};
    const milliseconds wait = kWaits[std::min(failures_++, std::size(kWaits) - 1)];
    next_ = now + wait;
    return wait;
  }
  void Succeeded() { failures_ = 0; }

 private:
  Time next_{};
  std::size_t failures_ = 0;
};

}  // namespace quorvex
