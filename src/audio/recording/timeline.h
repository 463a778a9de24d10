#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace quorvex {

/// Says which place of the recording a moment has, from a start or a pause's end to the next pause.
/// It runs by the clock, so that strokes have stamps while a microphone opens or is away, and the
/// first channel keeps it on its count of samples. Read from any thread without a lock.
class Timeline {
 public:
  using Moment = std::chrono::steady_clock::time_point;
  static Moment Now() { return std::chrono::steady_clock::now(); }

  explicit Timeline(std::int64_t ms, Moment begin = Now()) : begin_(begin), at_begin_(ms) {}

  std::int64_t At(Moment moment) const {
    return at_begin_ + std::chrono::round<std::chrono::milliseconds>(moment - begin_).count();
  }
  void Shift(std::int64_t ms) { at_begin_ += ms; }

  /// Ends the run. What is said from then on is off the record, however late the recorder hears of
  /// it.
  void End(Moment moment) { end_ = moment; }
  Moment end() const { return end_; }

 private:
  const Moment begin_;
  std::atomic<std::int64_t> at_begin_;
  std::atomic<Moment> end_{Moment::max()};
};

}  // namespace quorvex
