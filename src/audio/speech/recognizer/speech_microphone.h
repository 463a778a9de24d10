#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "audio/devices/sound_system.h"

namespace quorvex {

/// Collects what is dictated while the recogniser is busy, and knows when it was said.
class SpeechMicrophone {
 public:
  /// `device` is the system's name for it; empty for the default one.
  SpeechMicrophone(SoundSystem& sound, const std::string& device);

  bool IsLost() const { return !input_ || input_->IsLost(); }
  std::string GetDeviceName() const { return input_ ? input_->GetDeviceName() : std::string(); }

  struct Sound {
    Samples samples;
    std::int32_t time = 0;  ///< of the day, of the first one
  };
  /// What has come since the last call, in whole frames of this size.
  Sound Take(std::size_t frame);

 private:
  void OnSound(std::string_view bytes);

  std::mutex mutex_;
  Samples waiting_;
  std::int64_t taken_ = 0;        ///< how many samples Take has returned
  std::optional<double> origin_;  ///< milliseconds of the steady clock at the first sample
  std::unique_ptr<SoundInput> input_;
};

}  // namespace quorvex
