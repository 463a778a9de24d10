#include "writers/rising_time.h"

#include <algorithm>

#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr std::int32_t kStep = 100;
constexpr std::int32_t kShortestStep = 10;  ///< times are kept in hundredths

std::int32_t StepWithin(std::int32_t time, std::int64_t strokes) {
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(time / strokes, kShortestStep, kStep));
}

}  // namespace

void RisingTime::GoOnBehind(const StrokeTime& last) {
  // People speak on until the program runs again.
  constexpr std::int32_t kLongestRestart = 10 * 60 * 1000;
  if (last_) return;
  Next(last);
  const std::int32_t since_last = SinceLast(GetTimeOfDayMs()).value_or(-1);
  if (since_last < 0 || since_last > kLongestRestart) last_.reset();
}

/// Nothing after twelve hours either: the time of day can't tell forwards from back then, and
/// nothing needs to be mended.
std::optional<std::int32_t> RisingTime::SinceLast(std::int32_t now) const {
  if (!last_ || GetLocalTime() - arrived_ >= std::chrono::hours(12)) return std::nullopt;
  const std::int32_t later_by = (now - *last_ + kDayMs) % kDayMs;
  return later_by > kDayMs / 2 ? later_by - kDayMs : later_by;
}

StrokeTime RisingTime::Take(std::int32_t ms) {
  last_ = (ms % kDayMs + kDayMs) % kDayMs;
  arrived_ = GetLocalTime();
  return MsToTimeBytes(*last_);
}

StrokeTime RisingTime::Next(const StrokeTime& time) {
  const std::int32_t ms = TimeBytesToMs(time);
  const bool is_later = SinceLast(ms).value_or(1) > 0;
  return Take(is_later ? ms : *last_ + kStep);
}

StrokeTime RisingTime::Live(std::int64_t following) {
  const std::int32_t now = GetTimeOfDayMs();
  const std::int32_t since_last = SinceLast(now).value_or(kDayMs / 2);
  const std::int32_t step = StepWithin(since_last, following + 1);
  const auto before_now =
      static_cast<std::int32_t>(std::min<std::int64_t>(following * step, kDayMs / 4));
  return Take(before_now < since_last ? now - before_now : *last_ + kShortestStep);
}

StrokeTime RisingTime::Missed(std::int64_t following) {
  const std::optional<std::int32_t> since_last = SinceLast(GetTimeOfDayMs());
  return since_last ? Take(*last_ + StepWithin(*since_last, following + 1)) : Live(following);
}

}  // namespace quorvex
