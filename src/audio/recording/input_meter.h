#pragma once

#include <cstdint>
#include <vector>

#include "audio/files/wave_format.h"

namespace quorvex {

/// What a microphone has heard last.
struct InputMeter {
  static constexpr std::size_t kTraceLength = 512;

  std::uint16_t level = 0;  ///< peaks up to 255: the left side in the low byte, the right above
  std::vector<std::uint8_t> trace;  ///< of the left side; 128 is silence
};

InputMeter MeasureInput(const Samples& samples, int channels);

}  // namespace quorvex
