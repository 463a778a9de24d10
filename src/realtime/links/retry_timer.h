#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <iterator>

namespace quorvex {

/// When to try again what has failed: soon at first, then less and less often.
class RetryTimer {
 public:
  using Time = std::chrono::steady_clock::time_point;

  bool IsDue(Time now) const { return now >= next_; }
  void Failed(Time now) {
    using std::chrono::milliseconds;
    constexpr milliseconds kWaits[] = {milliseconds(250), milliseconds(1000), milliseconds(2500),
                                       milliseconds(5000)};
    next_ = now + kWaits[std::min(failures_++, std::size(kWaits) - 1)];
  }
  void Succeeded() { failures_ = 0; }

 private:
  Time next_{};
  std::size_t failures_ = 0;
};

}  // namespace quorvex
