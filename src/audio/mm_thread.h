#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>

#include "audio/playback/players.h"
#include "audio/playback/video_player.h"
#include "audio/recording/recorders.h"

namespace quorvex {

class SharedAudio;

/// The program's recording and playback, by the user's settings, for the engine's thread. Commands
/// return at once and are carried out in their order; what goes wrong comes out of `TakeAlert`.
class CMMThread {
 public:
  using MakeSystem = std::function<std::unique_ptr<SoundSystem>()>;
  explicit CMMThread(const MakeSystem& make = MakeSoundSystem);

  // Recording -------------------------------------------------------------------------------------

  /// Records for the job of this name; see GetRecordingPath and Recorders::Start.
  void StartRecording(const std::filesystem::path& name, std::int64_t recorded_ms);
  void PauseRecording(bool pause) { recorders_.Pause(pause); }
  void StopRecording() { recorders_.Stop(); }
  std::future<void> WhenRecordersAreDone() { return recorders_.WhenDone(); }
  std::future<std::string> FindUnwrittenSound() { return recorders_.FindUnwritten(); }
  bool IsRecording() const { return recorders_.IsRecording(); }
  bool IsRecordingPaused() const { return recorders_.IsPaused(); }
  std::int32_t NextAudioStamp() { return recorders_.NextAudioStamp(); }
  std::int32_t GetRecordedMilliseconds() const { return recorders_.GetMilliseconds(); }
  /// The file of the first channel.
  const std::filesystem::path& GetRecordingName() const { return recording_; }
  int CountRecordingChannels() const { return recorders_.CountChannels(); }
  std::uint16_t GetLevel(int channel) const { return reports_.GetMeter(channel).level; }
  std::vector<std::uint8_t> GetWaveTrace(int channel) const {
    return reports_.GetMeter(channel).trace;
  }

  // Playback --------------------------------------------------------------------------------------

  /// Plays the user's channel of the recording whose first file this is, or all of them.
  void PlayFile(const std::filesystem::path& file, std::int64_t start, int speed, int threshold);
  /// Plays a file that is no recording of ours and has no channels, from its beginning and as it
  /// is. `again`: the user has been told if there is no loudspeaker.
  void PlayWhole(const std::filesystem::path& file, bool again = false);
  /// Plays the recording of a shared session's host.
  void PlayShared(SharedAudio& source, std::int64_t start, int speed, int threshold);
  /// Plays a short sound beside whatever plays. One that isn't there is passed over.
  void PlaySignal(const std::filesystem::path& file);
  /// Stops the sound, since Play goes on at the cursor; a video keeps its picture.
  void PausePlayback();
  void StopPlayback();
  bool IsPlaying() const { return players_.IsPlaying() || video_.IsPlaying(); }
  bool IsPlaybackPaused() const { return video_.IsPaused(); }
  const std::filesystem::path& GetPlayFileName() const { return played_; }
  /// What is being heard or was heard last, in milliseconds; nothing when that isn't known.
  std::optional<std::int64_t> GetPlayPosition() const;
  /// The same, also for a video, whose player has to be trusted to keep time.
  std::optional<std::int64_t> EstimatePlayPosition() const;
  /// See VideoPlayer.
  bool MayVideoHaveTakenKeyboard() { return video_.MayHaveTakenKeyboard(); }

  // Trouble ---------------------------------------------------------------------------------------

  std::optional<AudioAlert> TakeAlert() { return reports_.TakeAlert(); }
  void OnAlertShown(int id) { reports_.OnAlertShown(id); }
  std::string DescribeTrouble() const { return reports_.DescribeTrouble(); }

 private:
  AudioReports reports_;
  AudioReports unheeded_;
  Recorders recorders_;
  Players players_;
  Players signals_;
  VideoPlayer video_;
  std::filesystem::path recording_;
  std::filesystem::path played_;
};

}  // namespace quorvex
