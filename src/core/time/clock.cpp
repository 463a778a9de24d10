#include "core/time/clock.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

#include "core/time/time_text.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;

std::atomic<Clock*>& Current() {
  static Clock system_clock;
  static std::atomic<Clock*> current = &system_clock;
  return current;
}

struct Ongoing {
  std::mutex mutex;
  int users = 0;
  const Clock* clock = nullptr;
  milliseconds local{};   ///< when it was asked last
  milliseconds steady{};  ///< at that time
  milliseconds lead{};    ///< by which the clock has been set back
};
Ongoing& GetOngoing() {
  static Ongoing ongoing;
  return ongoing;
}

milliseconds ReadLocalTime(const Clock& clock) {
  const auto now = std::chrono::floor<milliseconds>(clock.Now());
  const auto second = std::chrono::floor<std::chrono::seconds>(now);
  const std::tm local = LocalTime(std::chrono::system_clock::to_time_t(second));
  const std::chrono::sys_days day =
      std::chrono::year(local.tm_year + 1900) / (local.tm_mon + 1) / local.tm_mday;
  return day.time_since_epoch() + std::chrono::hours(local.tm_hour) +
         std::chrono::minutes(local.tm_min) + std::chrono::seconds(local.tm_sec) + (now - second);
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

OngoingTime::OngoingTime() {
  {
    std::lock_guard lock(GetOngoing().mutex);
    if (GetOngoing().users++ == 0) GetOngoing().clock = nullptr;
  }
  GetLocalTime();
}

OngoingTime::~OngoingTime() {
  std::lock_guard lock(GetOngoing().mutex);
  --GetOngoing().users;
}

milliseconds GetLocalTime() {
  const Clock& clock = Clock::Get();
  Ongoing& ongoing = GetOngoing();
  std::lock_guard lock(ongoing.mutex);
  const milliseconds local = ReadLocalTime(clock);
  if (ongoing.users == 0) return local;
  constexpr std::chrono::seconds kLeast{1};
  constexpr milliseconds kDay{kDayMs};
  const auto steady = std::chrono::floor<milliseconds>(clock.Steady().time_since_epoch());
  const milliseconds step = local - std::exchange(ongoing.local, local);
  const milliseconds set_on = step - (steady - std::exchange(ongoing.steady, steady));
  // The date alone may be set, too: what counts is the time of day, by the shorter way round.
  if (std::exchange(ongoing.clock, &clock) != &clock) {
    ongoing.lead = {};
  } else if ((step <= -kLeast && -step % kDay <= kDay / 2) || set_on >= kLeast) {
    ongoing.lead = std::max(ongoing.lead - set_on, milliseconds());
  }
  return local + ongoing.lead;
}

std::int32_t GetTimeOfDayMs() { return TimeBytesToMs(GetLocalTimeBytes()); }

StrokeTime GetLocalTimeBytes() {
  return MsToTimeBytes(static_cast<std::int32_t>(GetLocalTime().count() % kDayMs));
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
