#include "core/time/clock.h"

#include <atomic>

#include "core/time/time_text.h"

namespace quorvex {
namespace {

std::atomic<Clock*>& Current() {
  static Clock system_clock;
  static std::atomic<Clock*> current = &system_clock;
  return current;
}

}  // namespace

std::chrono::steady_clock::time_point Clock::Steady() const {
  return std::chrono::steady_clock::now();
}

std::chrono::system_clock::time_point Clock::Now() const {
  return std::chrono::system_clock::now();
}

Clock& Clock::Get() { return *Current(); }

Clock::Replacement::Replacement(Clock& clock) : before_(Current().exchange(&clock)) {}
Clock::Replacement::~Replacement() { Current() = before_; }

std::time_t GetUnixTime() { return std::chrono::system_clock::to_time_t(Clock::Get().Now()); }

std::int32_t GetTimeOfDayMs() { return TimeBytesToMs(GetLocalTimeBytes()); }

StrokeTime GetLocalTimeBytes() {
  using std::chrono::milliseconds;
  const auto now = std::chrono::floor<milliseconds>(Clock::Get().Now());
  const auto second = std::chrono::floor<std::chrono::seconds>(now);
  const std::tm local = LocalTime(std::chrono::system_clock::to_time_t(second));
  return {static_cast<std::uint8_t>(local.tm_hour), static_cast<std::uint8_t>(local.tm_min),
          static_cast<std::uint8_t>(local.tm_sec),
          static_cast<std::uint8_t>((now - second).count() / 10)};
}

std::int32_t TimeBytesToMs(const StrokeTime& time) {
  return time.hour * 3'600'000 + time.minute * 60'000 + time.second * 1'000 + time.hundredths * 10;
}

StrokeTime MsToTimeBytes(std::int32_t milliseconds) {
  return {static_cast<std::uint8_t>(milliseconds / 3'600'000),
          static_cast<std::uint8_t>(milliseconds % 3'600'000 / 60'000),
          static_cast<std::uint8_t>(milliseconds % 60'000 / 1'000),
          static_cast<std::uint8_t>(milliseconds % 1'000 / 10)};
}

std::uint8_t HundredthsToFrames(int hundredths) {
  if (hundredths < 0 || hundredths > 99) return 29;
  return static_cast<std::uint8_t>(hundredths * 30 / 100);
}

std::uint8_t FramesToHundredths(int frames) {
  if (frames < 0 || frames > 29) return 99;
  return static_cast<std::uint8_t>((100 * (frames + 1) + 29) / 30 - 1);
}

}  // namespace quorvex
