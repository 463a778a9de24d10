#pragma once

#include <cstdint>

#include "document/model/transcript_header.h"

namespace quorvex {

/// Ten days in milliseconds: a timecode can show it, and two of them can be added.
inline constexpr std::int32_t kLongestTime = 10 * 24 * 3'600'000;

/// A time from a file or a peer; none in place of one that no job can have.
inline std::int32_t CorrectTime(std::int32_t milliseconds) {
  return milliseconds < -kLongestTime || milliseconds > kLongestTime ? 0 : milliseconds;
}

/// Puts usual values in the place of measures that no page can have, so that a damaged or hostile
/// file can't stop or exhaust whoever lays its pages out.
void CorrectMeasures(TranscriptHeader& header);

}  // namespace quorvex
