#include "support/fake_clock.h"

#include <ctime>

#include "core/time/time_text.h"

namespace quorvex {
namespace {

std::chrono::system_clock::time_point FromLocal(std::tm local) {
  local.tm_isdst = -1;
  return std::chrono::system_clock::from_time_t(std::mktime(&local));
}

}  // namespace

FakeClock::FakeClock() {
  std::tm start{};
  start.tm_year = 2026 - 1900;
  start.tm_mon = 2;
  start.tm_mday = 1;
  start.tm_hour = 9;
  now_ = FromLocal(start);
}

void FakeClock::SetTimeOfDay(int hour, int minute, int second, int milliseconds) {
  std::tm local = LocalTime(std::chrono::system_clock::to_time_t(now_));
  local.tm_hour = hour;
  local.tm_min = minute;
  local.tm_sec = second;
  now_ = FromLocal(local) + std::chrono::milliseconds(milliseconds);
}

}  // namespace quorvex
