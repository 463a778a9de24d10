#pragma once

#include <QPointer>
#include <QTimer>
#include <QWidget>

#include "audio/mm_thread.h"
#include "editor/listening/listening.h"
#include "translation/session/session_host.h"
#include "windows/frame/notices.h"
#include "windows/frame/services/session_audio.h"

namespace quorvex {

class CMainFrame;

/// Joins the audio threads to the program: it serves the translation, lets the cursor follow, feeds
/// a shared session and tells the user what has gone wrong.
class ProgramAudio final : public SessionRecorder, public SessionAudio {
 public:
  explicit ProgramAudio(CMainFrame& frame);
  ~ProgramAudio() { Close(); }

  void Open();
  void Close();

  CMMThread audio;
  Listening listening{audio};
  bool has_paused_dictation = false;  ///< whether the Pause command has paused dictation

  // From SessionRecorder:
  bool IsRecording() const override { return audio.IsRecording(); }
  bool IsPaused() const override { return audio.IsRecordingPaused(); }
  void StartRecording(const std::filesystem::path& file, std::int64_t recorded_ms) override {
    audio.StartRecording(file, recorded_ms);
  }
  void PauseRecording(bool pause) override { audio.PauseRecording(pause); }
  void StopRecording() override;
  void StopPlayback() override { audio.StopPlayback(); }
  std::int32_t GetRecordedMilliseconds() const override { return audio.GetRecordedMilliseconds(); }
  std::filesystem::path GetRecordingName() const override { return audio.GetRecordingName(); }

  // From SessionAudio:
  std::int32_t GetAudioTime() override { return audio.NextAudioStamp(); }
  void PlaySoundFile(const std::filesystem::path& file) override { audio.PlaySignal(file); }

 private:
  void Look();
  void KeepKeyboard();
  void FollowPlayback();
  void StreamNewAudio();
  void ShowAlerts();
  void StopPlaybackOf(const std::filesystem::path& transcript);

  CMainFrame& frame_;
  Notices notices_;
  QTimer timer_;
  QPointer<QWidget> has_keyboard_;
  bool shows_alert_ = false;
};

}  // namespace quorvex
