#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>

#include "audio/audio_reports.h"
#include "audio/devices/device_names.h"
#include "audio/devices/sound_system.h"
#include "audio/files/sound_reader.h"
#include "audio/playback/speed_changer.h"

namespace quorvex {

inline constexpr int kHighestThreshold = 99;

struct PlayManner {
  std::int64_t start = 0;  ///< milliseconds
  int speed = kNormalSpeed;
  int threshold = 0;  ///< stretches that stay below so many percent are left out
  int device = -1;
  DeviceNames loudspeakers = {};
  bool tells_of_device = true;  ///< that there is none to play on
};

/// Returns the sound, which is null when it can't be read; nothing while it has yet to arrive.
using SoundOpener = std::function<std::optional<std::unique_ptr<SoundReader>>()>;

/// Plays one file, on the playing thread, as long as it lives.
class CMCIPlayer {
 public:
  /// For a player beside others, `beside` is where the first one begins. When its own file ends
  /// before the start that was asked for, it begins there, too, or stays silent if the file ends
  /// before that as well.
  CMCIPlayer(SoundOpener open, const PlayManner& manner, std::optional<std::int64_t> beside,
             SoundSystem& sound, AudioReports& reports);

  /// Finds the place and opens the device. Several players do so before any of them sounds.
  void Prepare();
  /// Hands the device what it has room for. False once all has been heard, or nothing can be.
  bool FillPlayBuffers();
  /// The place in the file that is being heard, in milliseconds.
  std::int64_t GetPosition();

 private:
  /// From frame `output` of the output on, the file is heard from its frame `file` on.
  struct Mark {
    std::int64_t output;
    std::int64_t file;
  };

  bool StartPlaying();
  std::optional<std::int64_t> FindStartFrame();
  bool OpenOutput();
  bool PlayStretch();
  void Write(const Samples& samples);
  void TellOfDevice(int step);

  SoundOpener open_;
  const PlayManner manner_;
  const std::optional<std::int64_t> beside_;
  SoundSystem& sound_;
  AudioReports& reports_;

  std::unique_ptr<SoundReader> reader_;
  std::optional<SpeedChanger> speed_;
  std::unique_ptr<SoundOutput> output_;
  std::int64_t read_ = 0;  ///< frames
  std::int64_t written_ = 0;
  std::deque<Mark> marks_;
  bool failed_ = false;
  bool data_ended_ = false;
};

}  // namespace quorvex
