#pragma once

#include <atomic>
#include <future>
#include <memory>
#include <vector>

#include "audio/audio_worker.h"
#include "audio/devices/device_names.h"
#include "audio/recording/mci_recorder.h"
#include "settings/user_settings.h"

namespace quorvex {

/// The recording of all channels, as the engine's thread sees it. Nothing here waits for a device
/// or for the disk; those are left to a thread of its own.
class Recorders {
 public:
  Recorders(std::unique_ptr<SoundSystem> sound, AudioReports& reports);
  ~Recorders();

  /// Starts recording behind what the files hold already, and behind what else the job has: that
  /// may have been recorded on another computer.
  void Start(const std::filesystem::path& first_file, std::vector<AudioChannel> channels,
             const DeviceNames& microphones = {}, std::int64_t recorded_ms = 0);
  void Pause(bool pause);
  /// Ends the recording. What a full disk has refused is still written later, until the next start.
  void Stop();
  /// Ready once the commands so far have been carried out: after Stop, when the files are closed.
  std::future<void> WhenDone();
  /// Why sound waits in memory, which would be lost with the program; empty when none does.
  std::future<std::string> FindUnwritten();

  /// Whether there is a recording, be it paused. Turns false by itself when no microphone could be
  /// opened.
  bool IsRecording() const { return refused_ && !*refused_; }
  bool IsPaused() const { return IsRecording() && !timeline_; }
  int CountChannels() const { return IsRecording() ? channel_count_ : 0; }
  std::int32_t GetMilliseconds() const;
  /// The time for the stamp of a stroke: never less than the one before, and 0 without a recording.
  std::int32_t NextAudioStamp();

 private:
  void EndRun();
  // On the recording thread.
  bool Open(const std::filesystem::path& first_file, const std::vector<AudioChannel>& channels,
            const DeviceNames& microphones, const std::shared_ptr<Timeline>& timeline);
  bool Step();
  void CloseStopped(bool gives_up);

  std::shared_ptr<std::atomic<bool>> refused_;  ///< none without a recording
  std::shared_ptr<Timeline> timeline_;          ///< none in a pause
  std::int64_t paused_at_ = 0;
  std::int32_t last_stamp_ = 0;
  int channel_count_ = 0;

  std::unique_ptr<SoundSystem> sound_;
  AudioReports& reports_;
  std::vector<std::unique_ptr<CMCIRecorder>> recorders_;
  std::vector<std::unique_ptr<CMCIRecorder>> stopped_;  ///< their last sound waits for room
  AudioWorker worker_;
};

}  // namespace quorvex
