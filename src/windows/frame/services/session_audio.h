#pragma once

#include <cstdint>
#include <filesystem>

#include "windows/frame/services/services.h"

namespace quorvex {

/// What a translation needs from the audio system, except for recording (see SessionRecorder).
class SessionAudio {
 public:
  /// The present time of the recording, in milliseconds.
  virtual std::int32_t GetAudioTime() = 0;
  virtual void PlaySoundFile(const std::filesystem::path& file) = 0;

 protected:
  ~SessionAudio() = default;
};

}  // namespace quorvex
