#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "audio/audio_reports.h"
#include "audio/devices/sound_system.h"
#include "audio/files/wave_appender.h"
#include "audio/recording/timeline.h"

namespace quorvex {

/// Records one microphone into one file, on the recording thread. The file stays in step with the
/// timeline: silence stands for what the microphone did not deliver. It never gives up; a lost
/// microphone and a full disk are told once and tried again.
class CMCIRecorder {
 public:
  CMCIRecorder(int channel, const std::filesystem::path& file, const WaveFormat& format,
               std::string device, SoundSystem& sound, AudioReports& reports);

  /// Begins a run of the recording. False when the microphone can't be opened now.
  bool StartCapture(std::shared_ptr<Timeline> timeline);
  /// Writes what has come since, and measures it.
  void Step(Timeline::Moment now = Timeline::Now());
  /// Lets go of the microphone. The file is whole and on the disk.
  void StopCapture();
  /// Ends the recording for good, and tells the user what could not be written.
  void StopRecording();
  /// Why sound waits in memory; empty when none does.
  std::string DescribeUnwritten() const {
    return file_.GetWaitingMilliseconds() > 0 ? write_trouble_ : "";
  }

  /// Called on the device's thread with the sound that has come.
  void OnInputBufferDone(std::string_view bytes, Timeline::Moment arrival);

 private:
  struct Fragment {
    std::string bytes;
    Timeline::Moment arrival;
  };
  /// Finds out how much sound the file lacks. Sound arrives late by chance, never early: the least
  /// lag over a while is the true one.
  struct Watch {
    Timeline::Moment begin;
    std::int64_t least_lag;
  };

  bool OpenInput(Timeline::Moment now);
  void WatchInput(Timeline::Moment now);
  std::string TakeFragments();
  void Take(const Fragment& fragment);
  void KeepInStep();
  void NoteHearing(bool hears);
  void NoteWriting(const Result& result);
  void Report(InputMeter meter);

  const int channel_;
  std::string device_;
  SoundSystem& sound_;
  AudioReports& reports_;
  WaveAppender file_;
  std::shared_ptr<Timeline> timeline_;  ///< none between runs

  std::optional<Watch> watch_;
  bool is_placed_ = false;  ///< the place of the microphone's sound in the file is known
  std::string unplaced_;    ///< its first sound, whose place isn't known yet
  Timeline::Moment last_heard_;
  Timeline::Moment next_try_;
  bool hears_ = true;
  std::string write_trouble_;

  std::mutex mutex_;
  std::vector<Fragment> fragments_;
  std::unique_ptr<SoundInput> input_;
};

}  // namespace quorvex
