#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "audio/files/wave_format.h"

namespace quorvex {

struct SoundDevice {
  std::string name;   ///< for the system
  std::string label;  ///< for people, UTF-8
};

/// A microphone that delivers sound as long as this lives. It is never exchanged for another.
class SoundInput {
 public:
  virtual ~SoundInput() = default;
  virtual bool IsLost() = 0;
  virtual std::string GetDeviceName() = 0;
};

/// A loudspeaker with a short queue. It is silent at once when this goes.
class SoundOutput {
 public:
  virtual ~SoundOutput() = default;
  virtual bool IsLost() = 0;
  virtual bool HasRoom() = 0;
  virtual void Write(std::span<const std::int16_t> samples) = 0;
  /// How many frames have been written, but not heard yet.
  virtual std::int64_t CountQueuedFrames() = 0;
  /// To be called again and again when nothing more will be written. True once all has been heard.
  virtual bool Drain() = 0;
};

/// The computer's sound devices, for one thread. Listing and opening wait for the system. An empty
/// name is the default device; what can't be opened is null.
class SoundSystem {
 public:
  /// Called on another thread, with whole frames.
  using Listener = std::function<void(std::string_view bytes)>;

  virtual ~SoundSystem() = default;
  virtual std::vector<SoundDevice> ListInputs() = 0;
  virtual std::vector<SoundDevice> ListOutputs() = 0;
  virtual std::unique_ptr<SoundInput> OpenInput(const std::string& device, const WaveFormat& format,
                                                Listener listener) = 0;
  virtual std::unique_ptr<SoundOutput> OpenOutput(const std::string& device, int rate,
                                                  int channels) = 0;
  /// The system's number for what went wrong last.
  virtual int GetError() = 0;
};

/// The sound system of this computer. It connects when it is first used, and again after the sound
/// server was away.
std::unique_ptr<SoundSystem> MakeSoundSystem();

}  // namespace quorvex
