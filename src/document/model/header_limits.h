#pragma once

#include <cstdint>

#include "document/model/transcript_header.h"

namespace quorvex {

/// The longest time in milliseconds, ten days. A timecode can show it, and the sum of two such
/// times fits its type.
inline constexpr std::int32_t kLongestTime = 10 * 24 * 3'600'000;

/// A time from a file or a peer. A value that no job can have becomes 0.
inline std::int32_t CorrectTime(std::int32_t milliseconds) {
  return milliseconds < -kLongestTime || milliseconds > kLongestTime ? 0 : milliseconds;
}

/// Replaces measures that no page can have by usual ones. Otherwise a damaged or hostile file could
/// keep the layout from ever finishing.
void CorrectMeasures(TranscriptHeader& header);

}  // namespace quorvex
