#include "audio/speech/recognizer/speech_microphone.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "audio/speech/recognizer/recognizer.h"
#include "audio/speech/words/speech_word.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

const WaveFormat& SpeechFormat() {
  static const WaveFormat format = WaveFormat::Plain(WaveFormat::kPcm, 16, 1, kSpeechRate);
  return format;
}

double SteadyMs() {
  return std::chrono::duration<double, std::milli>(Clock::Get().Steady().time_since_epoch())
      .count();
}

double MillisecondsOf(std::int64_t samples) { return 1.0 * samples / kSpeechSamplesPerMs; }

}  // namespace

SpeechMicrophone::SpeechMicrophone(SoundSystem& sound, const std::string& device) {
  if (sound.ListInputs().empty()) return;
  input_ =
      sound.OpenInput(device, SpeechFormat(), [this](std::string_view bytes) { OnSound(bytes); });
}

/// Keeps the sound, and estimates when it began. It comes late by chance but never early, so the
/// earliest arrival tells the truth. The estimate may slip a little, for a microphone whose clock
/// is slow or that has dropped something.
void SpeechMicrophone::OnSound(std::string_view bytes) {
  constexpr double kSlip = 0.02;
  const Samples samples = SpeechFormat().Decode(bytes);
  const std::lock_guard locked(mutex_);
  waiting_.insert(waiting_.end(), samples.begin(), samples.end());
  const double seen = SteadyMs() - MillisecondsOf(taken_ + std::ssize(waiting_));
  origin_ = std::min(seen, origin_.value_or(seen) + kSlip * MillisecondsOf(std::ssize(samples)));
}

SpeechMicrophone::Sound SpeechMicrophone::Take(std::size_t frame) {
  const std::lock_guard locked(mutex_);
  const auto end = waiting_.end() - waiting_.size() % frame;
  if (end == waiting_.begin()) return {};
  const double age = SteadyMs() - *origin_ - MillisecondsOf(taken_);
  Sound sound{{waiting_.begin(), end}, SpeechTime(GetTimeOfDayMs() - std::llround(age))};
  waiting_.erase(waiting_.begin(), end);
  taken_ += std::ssize(sound.samples);
  return sound;
}

}  // namespace quorvex
