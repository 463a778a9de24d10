#include "audio/playback/speed_changer.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace quorvex {
namespace {

constexpr int kStretchesPerSecond = 16;
constexpr int kFadesPerSecond = 60;

}  // namespace

SpeedChanger::SpeedChanger(int rate, int channels, int percent)
    : step_in_(rate / kStretchesPerSecond * channels),
      step_out_(rate / kStretchesPerSecond * kNormalSpeed /
                std::clamp(percent, kSlowestSpeed, kFastestSpeed) * channels),
      fade_(std::min<std::size_t>(rate / kFadesPerSecond * channels, step_out_)) {}

Samples SpeedChanger::Process(const Samples& more) {
  if (step_in_ == step_out_) return more;
  waiting_.insert(waiting_.end(), more.begin(), more.end());
  Samples out;
  auto at = waiting_.cbegin();
  const auto needed = static_cast<std::ptrdiff_t>(std::max(step_in_, step_out_ + fade_));
  for (; waiting_.cend() - at >= needed; at += step_in_) {
    const int length = static_cast<int>(fading_out_.size());
    for (int k = 0; k < length; ++k) {
      out.push_back(
          static_cast<std::int16_t>((at[k] * k + fading_out_[k] * (length - k)) / length));
    }
    out.insert(out.end(), at + length, at + step_out_);
    fading_out_.assign(at + step_out_, at + step_out_ + fade_);
  }
  waiting_.erase(waiting_.cbegin(), at);
  return out;
}

Samples SpeedChanger::Finish() { return std::exchange(waiting_, {}); }

bool IsQuieterThan(const Samples& samples, int percent) {
  return std::ranges::all_of(
      samples, [percent](int sample) { return std::abs(sample) * 100 / INT16_MAX < percent; });
}

}  // namespace quorvex
