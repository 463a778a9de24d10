#pragma once

#include <cstdint>
#include <filesystem>

#include "windows/frame/services/services.h"

namespace quorvex {

/// What a translation asks of the audio system besides recording, which is SessionRecorder.
class SessionAudio {
 public:
  /// Where the recording stands, in milliseconds.
  virtual std::int32_t GetAudioTime() = 0;
  virtual void PlaySoundFile(const std::filesystem::path& file) = 0;

 protected:
  ~SessionAudio() = default;
};

}  // namespace quorvex
