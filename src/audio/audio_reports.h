#pragma once

#include <array>
#include <deque>
#include <mutex>
#include <optional>
#include <string>

#include "audio/files/recording_names.h"
#include "audio/recording/input_meter.h"

namespace quorvex {

/// A message for the user.
struct AudioAlert {
  int id = 0;
  std::string extra;

  /// Whether it comes by itself, and is no answer to a command.
  bool IsUnasked() const;
  bool operator==(const AudioAlert&) const = default;
};

/// What the audio threads leave for the engine's thread.
class AudioReports {
 public:
  /// Leaves a message for the user. One that still waits isn't added again.
  void Tell(int id, std::string extra = {});
  std::optional<AudioAlert> TakeAlert();
  /// To be called when the user has seen a message. A full disk or a dead sound server strikes all
  /// channels, and is worth one message.
  void OnAlertShown(int id);

  void SetChannel(int channel, InputMeter meter, std::string trouble);
  InputMeter GetMeter(int channel) const;
  /// A line for each channel that doesn't record as it should.
  std::string DescribeTrouble() const;

 private:
  mutable std::mutex mutex_;
  std::deque<AudioAlert> alerts_;
  std::array<InputMeter, kAudioChannels> meters_;
  std::array<std::string, kAudioChannels> troubles_;
};

}  // namespace quorvex
