#pragma once

#include <cstdint>
#include <optional>

#include "audio/court/court_player.h"
#include "audio/mm_thread.h"
#include "editor/edit_observer.h"

namespace quorvex {

class CDocHandle;
class CEngDoc;

/// Plays the transcript's recording from a place in it, on the channel of who speaks at `at` if the
/// user wants that.
void PlayTranscript(CMMThread& audio, const CDocHandle& at, std::int64_t position, int speed,
                    int threshold);
/// Records sound for a transcript, whether it is being translated or not.
void RecordTranscript(CMMThread& audio, CEngDoc& document);
/// Pauses the recording, or lets it go on. `live` is the transcript that is being translated.
void ToggleRecordingPause(CMMThread& audio, CEngDoc* live);

/// Plays the recording while the user edits: from the cursor on, with the cursor following, and
/// paused while he types.
class Listening final : public EditObserver {
 public:
  explicit Listening(CMMThread& audio) : audio_(audio) {}

  /// Play the recordings of transcripts that have none of their own.
  CourtPlayers court_players;

  /// Plays from the cursor on, or stops if that is playing already.
  void OnPlayRecording(EditSession& edit);
  void Play(EditSession& edit);
  /// To be called when playback is started elsewhere: the cursor doesn't follow it.
  void Forget() { edit_ = nullptr; }
  /// Moves the cursor to the word that is heard, if the user wants that and playback was started at
  /// the cursor.
  void Follow(EditSession& edit);

  bool PausePlayback(EditSession& edit) override;
  bool ResumePlayback(EditSession& edit) override;
  void OnClosing(EditSession& edit) override;

 private:
  CMMThread& audio_;
  const EditSession* edit_ = nullptr;
  std::int64_t cursor_position_ = 0;  ///< place in the recording that belongs to the cursor's place
  EditWatch watch_{*this};
};

}  // namespace quorvex
