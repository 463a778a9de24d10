#pragma once

#include <cstdint>
#include <string>

namespace quorvex {

struct SpeechWord {
  std::string written;    ///< as it was recognised
  std::string text;       ///< what goes on as strokes
  std::int32_t time = 0;  ///< of the day, in milliseconds; 0: not known
  int forced = 0;         ///< the number of a word that the user has typed in, from 1
};

inline constexpr std::int32_t kSpeechDay = 24 * 60 * 60 * 1000;

/// A time as a stroke can hold it: within a day, in hundredths, and never the 0 of "not known".
constexpr std::int32_t SpeechTime(std::int64_t milliseconds) {
  constexpr int kHundredth = 10;
  const auto time =
      static_cast<std::int32_t>((milliseconds % kSpeechDay + kSpeechDay) % kSpeechDay);
  return time < kHundredth ? kHundredth : time - time % kHundredth;
}

/// From one time of the day to another, the short way round the clock.
constexpr std::int32_t SpeechTimeBetween(std::int32_t from, std::int32_t to) {
  constexpr std::int32_t kHalf = kSpeechDay / 2;
  return (to - from + kSpeechDay + kHalf) % kSpeechDay - kHalf;
}

}  // namespace quorvex
