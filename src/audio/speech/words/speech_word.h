#pragma once

#include <cstdint>
#include <string>

#include "core/time/clock.h"

namespace quorvex {

struct SpeechWord {
  std::string written;    ///< as it was recognised
  std::string text;       ///< what goes on as strokes
  std::int32_t time = 0;  ///< of the day, in milliseconds; 0: not known
  int forced = 0;         ///< the number of a word that the user has typed in, from 1
};

/// A time as a stroke can hold it: within a day, in hundredths, and never the 0 of "not known".
constexpr std::int32_t SpeechTime(std::int64_t milliseconds) {
  constexpr int kHundredth = 10;
  const auto time = static_cast<std::int32_t>((milliseconds % kDayMs + kDayMs) % kDayMs);
  return time < kHundredth ? kHundredth : time - time % kHundredth;
}

/// From one time of the day to another, the short way round the clock.
constexpr std::int32_t SpeechTimeBetween(std::int32_t from, std::int32_t to) {
  constexpr std::int32_t kHalf = kDayMs / 2;
  return (to - from + kDayMs + kHalf) % kDayMs - kHalf;
}

}  // namespace quorvex
