#include "editor/listening/listening.h"

#include "audio/transcript/shared_audio.h"
#include "audio/transcript/timecodes.h"
#include "core/prompts.h"
#include "core/time/clock.h"
#include "editor/edit_session.h"
#include "editor/speakers/seating.h"
#include "string_ids/audio.h"
#include "translation/tran_thread.h"

namespace quorvex {

void PlayTranscript(CMMThread& audio, const CDocHandle& at, std::int64_t position, int speed,
                    int threshold) {
  CEngDoc& document = at.GetDocument();
  const std::int64_t stamp = position - document.header().layout.timecode_offset;
  position = std::max<std::int64_t>(position, 0);
  TranslationSettings& settings = GetUserSet().settings.translation;
  if (settings.auto_channel) settings.play_channel = std::max(GetSpeakerChannel(document, &at), 0);
  // A guest who has set a folder for playback can open the host's recording there.
  if (document.IsSessionGuest() && !GetUserSet().IsNamedFolderDefined("WAVPLAY")) {
    audio.PlayShared(document.Get<SharedAudio>(), position, speed, threshold);
  } else {
    audio.PlayFile(FindRecordingAt(document, stamp), position, speed, threshold);
  }
}

void RecordTranscript(CMMThread& audio, CEngDoc& document) {
  if (audio.IsRecording()) return;
  audio.StartRecording(document.GetPath(), CountRecordedMs(document));
  UseOwnRecording(document);
  if (CTranThread* const session = GetTranslationSession(document)) {
    session->OnRecordingBegun();
    SetRecordingStart(document, GetTimeOfDayMs() - audio.GetRecordedMilliseconds());
  }
}

void ToggleRecordingPause(CMMThread& audio, CEngDoc* live) {
  const bool goes_on = audio.IsRecordingPaused();
  audio.PauseRecording(!goes_on);
  CTranThread* const session = live ? GetTranslationSession(*live) : nullptr;
  if (!session) return;
  if (goes_on) session->FollowRecording();
  session->KeepStateNow();
}

void Listening::OnPlayRecording(EditSession& edit) {
  const bool plays_from_here = audio_.IsPlaying() && !audio_.IsPlaybackPaused() && edit_ == &edit &&
                               GetAudioPosition(edit.cursor) == cursor_position_;
  if (plays_from_here) return audio_.StopPlayback();
  Play(edit);
}

void Listening::Play(EditSession& edit) {
  if (court_players.PlayAt(edit.cursor)) return;
  if (!HasSoundAt(edit.cursor)) {
    ShowAlert(str::kWordsHaveNoSound);
    return;
  }
  const TranslationSettings& settings = edit.user().settings.translation;
  edit_ = &edit;
  cursor_position_ = GetAudioPosition(edit.cursor);
  PlayTranscript(audio_, edit.cursor, cursor_position_, settings.play_speed,
                 settings.volume_threshold);
}

void Listening::Follow(EditSession& edit) {
  if (edit_ != &edit || !edit.user().settings.translation.play_progress) return;
  // The cursor must not move while the user types or marks.
  if (edit.typing.plain || edit.typing.goes_on || edit.block.Exists()) return;
  // Whoever goes back corrects something there, while he listens on.
  if (GetAudioPosition(edit.cursor) < cursor_position_) return;
  const std::optional<std::int64_t> heard = audio_.GetPlayPosition();
  if (!heard || !audio_.IsPlaying()) return;
  const CDocHandle word = FollowPlayback(edit.cursor, *heard);
  if (word == edit.cursor) return;
  edit.Move([&] { edit.PlaceCursor(word); });
  cursor_position_ = GetAudioPosition(edit.cursor);
}

bool Listening::PausePlayback(EditSession& /*edit*/) {
  if (!audio_.IsPlaying()) return false;
  audio_.StopPlayback();
  return true;
}

bool Listening::ResumePlayback(EditSession& edit) {
  Play(edit);
  return true;
}

void Listening::OnClosing(EditSession& edit) {
  if (edit_ == &edit) Forget();
}

}  // namespace quorvex
