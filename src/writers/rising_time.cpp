#include "writers/rising_time.h"

#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr std::int32_t kStep = 100;

}  // namespace

StrokeTime RisingTime::Next(const StrokeTime& time) {
  const auto now = Clock::Get().Steady();
  std::int32_t ms = TimeBytesToMs(time);
  // After a night's rest the clock can't tell forwards from back, and nothing needs to be mended.
  if (last_ && now - arrived_ < std::chrono::hours(12)) {
    const std::int32_t later_by = (ms - *last_ + kDayMs) % kDayMs;
    if (later_by == 0 || later_by > kDayMs / 2) ms = (*last_ + kStep) % kDayMs;
  }
  last_ = ms;
  arrived_ = now;
  return MsToTimeBytes(ms);
}

}  // namespace quorvex
