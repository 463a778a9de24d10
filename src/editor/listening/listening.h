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
/// Records for a transcript, with or without a translation.
void RecordTranscript(CMMThread& audio, CEngDoc& document);
/// Pauses the recording, or lets it go on. `live` is the transcript that is being translated.
void ToggleRecordingPause(CMMThread& audio, CEngDoc* live);

/// Editing by ear: playing from the cursor, the cursor that follows, and silence while typing.
class Listening final : public EditObserver {
 public:
  explicit Listening(CMMThread& audio) : audio_(audio) {}

  /// They play for transcripts without a recording of their own.
  CourtPlayers court_players;

  /// Plays from the cursor, or stops when it plays from there already.
  void OnPlayRecording(EditSession& edit);
  void Play(EditSession& edit);
  /// What plays from now on was not started at the cursor.
  void Forget() { edit_ = nullptr; }
  /// Moves the cursor on to what is being heard, if the user wants that and started it here.
  void Follow(EditSession& edit);

  bool PausePlayback(EditSession& edit) override;
  bool ResumePlayback(EditSession& edit) override;
  void OnClosing(EditSession& edit) override;

 private:
  CMMThread& audio_;
  const EditSession* edit_ = nullptr;
  std::int64_t cursor_position_ = 0;  ///< where Play started, or the playback has led the cursor
  EditWatch watch_{*this};
};

}  // namespace quorvex
