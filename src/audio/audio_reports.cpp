#include "audio/audio_reports.h"

#include <algorithm>

#include "string_ids/audio.h"

namespace quorvex {

bool AudioAlert::IsUnasked() const {
  constexpr int kTroubles[] = {str::kMicrophoneLost, str::kAudioNotWritten, str::kAudioLost,
                               str::kSpeechMicrophoneLost, str::kSpeechFailure};
  return std::ranges::count(kTroubles, id) > 0;
}

void AudioReports::Tell(int id, std::string extra) {
  const std::lock_guard locked(mutex_);
  AudioAlert alert{id, std::move(extra)};
  if (std::ranges::count(alerts_, alert) == 0) alerts_.push_back(std::move(alert));
}

std::optional<AudioAlert> AudioReports::TakeAlert() {
  const std::lock_guard locked(mutex_);
  if (alerts_.empty()) return {};
  AudioAlert alert = std::move(alerts_.front());
  alerts_.pop_front();
  return alert;
}

void AudioReports::OnAlertShown(int id) {
  if (!AudioAlert{id, {}}.IsUnasked()) return;
  const std::lock_guard locked(mutex_);
  std::erase_if(alerts_, [id](const AudioAlert& alert) { return alert.id == id; });
}

void AudioReports::SetChannel(int channel, InputMeter meter, std::string trouble) {
  const std::lock_guard locked(mutex_);
  meters_.at(channel) = std::move(meter);
  troubles_.at(channel) = std::move(trouble);
}

InputMeter AudioReports::GetMeter(int channel) const {
  const std::lock_guard locked(mutex_);
  return meters_.at(channel);
}

std::string AudioReports::DescribeTrouble() const {
  const std::lock_guard locked(mutex_);
  std::string lines;
  for (int channel = 0; channel < kAudioChannels; ++channel) {
    if (troubles_[channel].empty()) continue;
    if (!lines.empty()) lines += '\n';
    lines += "Audio " + std::to_string(channel + 1) + ": " + troubles_[channel];
  }
  return lines;
}

}  // namespace quorvex
