#include "audio/recording/input_meter.h"

#include <algorithm>
#include <cstdlib>

namespace quorvex {

InputMeter MeasureInput(const Samples& samples, int channels) {
  InputMeter meter;
  for (int side = 0; side < channels; ++side) {
    int peak = 0;
    for (std::size_t i = side; i < samples.size(); i += channels) {
      peak = std::max(peak, std::abs(samples[i]));
    }
    meter.level |= std::min(peak / 128, 255) << (8 * side);
  }
  const std::size_t frames = samples.size() / channels;
  for (std::size_t i = frames - std::min(frames, InputMeter::kTraceLength); i < frames; ++i) {
    meter.trace.push_back(static_cast<std::uint8_t>(samples[i * channels] / 256 + 128));
  }
  return meter;
}

}  // namespace quorvex
