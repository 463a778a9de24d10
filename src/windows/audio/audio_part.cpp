#include "windows/audio/audio_part.h"

#include <utility>

#include "audio/transcript/timecodes.h"
#include "command_ids.h"
#include "core/prompts.h"
#include "string_ids/audio.h"
#include "windows/audio/audio_dialog.h"
#include "windows/audio/program_audio.h"
#include "windows/audio/recording_dialog.h"
#include "windows/audio/timecode_dialog.h"
#include "windows/audio/timecode_setup_dialog.h"
#include "windows/editor/editor_commands.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/services/settings_dialogs.h"

namespace quorvex {
namespace {

void OnStopPlayback(CMMThread& audio) {
  constexpr int kContinue = 0;
  if (audio.IsPlaying()) return audio.StopPlayback();
  if (audio.IsRecording() && ShowAlert(str::kStopRecording, Buttons::kOwnLabels) != kContinue) {
    audio.StopRecording();
  }
}

/// Pauses or resumes: in the window of a running translation the recording, and elsewhere the
/// playback, if one is on. If the recording is paused already, a playback is paused in any window,
/// so that nobody who silences it puts the room back on record by accident.
void OnPausePlayback(CMainFrame& frame, ProgramAudio& program) {
  CMMThread& audio = program.audio;
  ChildFrame* window = nullptr;
  CEngDoc* const live = frame.FindTranslatingDocument(&window);
  const bool is_in_live = live && window == frame.windows().active();
  const bool records = audio.IsRecording() && !audio.IsRecordingPaused();
  if (audio.IsPlaying() && !(records && is_in_live)) return audio.PausePlayback();
  const bool goes_off_record = !audio.IsRecordingPaused();
  if (audio.IsRecording()) ToggleRecordingPause(audio, live);
  // Dictation pauses and resumes together with the recording, and also when nothing is being
  // recorded. It comes second, since the last words take a moment to be recognised.
  Dictation* const dictation = FindService<Dictation>();
  if (!dictation) return;
  const bool is_on_record = !audio.IsRecording() || !goes_off_record;
  if (goes_off_record && dictation->IsMicrophoneOn()) {
    dictation->SwitchMicrophone(false);
    program.has_paused_dictation = true;
  } else if (std::exchange(program.has_paused_dictation, false) && is_on_record && live &&
             !dictation->IsMicrophoneOn()) {
    dictation->SwitchMicrophone(true);
  }
}

/// Records the job that is being translated, even when another transcript is in front: live strokes
/// store their place in the recording, so it has to be the recording of their own job.
void OnRecord(const CMainFrame& frame, CMMThread& audio, CEngDoc& in_front) {
  CEngDoc* const live = frame.FindTranslatingDocument();
  RecordTranscript(audio, live && live->IsRealtimeAttached() ? *live : in_front);
}

void OnAudioPanel(CMainFrame& frame, ProgramAudio& program, CEngView& view) {
  program.listening.Forget();
  const bool accepted = RunDialog(CAudioDlg(program.audio, &view.edit().cursor, &view));
  frame.ApplySettings();
  if (accepted && GetUserSet().settings.translation.play_on_exit) {
    program.listening.Play(view.edit());
  }
}

void AddCommands(CMainFrame& frame, ProgramAudio& program) {
  CMMThread& audio = program.audio;
  CourtPlayers& court = program.listening.court_players;
  const auto stop = [&] {
    OnStopPlayback(audio);
    court.HaltPlayback();
  };
  const auto why_no_sound = [&] {
    const bool has_sound = audio.IsPlaying() || audio.IsRecording() || court.HasPlayer();
    return has_sound ? QString() : QObject::tr("Nothing is being played or recorded.");
  };
  frame.commands().On(cmd::kStop, stop).WhyNot(why_no_sound);
  const auto pause = [&] {
    OnPausePlayback(frame, program);
    court.HaltPlayback();
  };
  frame.commands()
      .On(cmd::kPause, pause)
      .CheckedIf([&audio] { return audio.IsRecordingPaused(); })
      .WhyNot([why_no_sound, &program] {
        const Dictation* const dictation = FindService<Dictation>();
        const bool is_dictating = dictation && dictation->IsMicrophoneOn();
        return is_dictating || program.has_paused_dictation ? QString() : why_no_sound();
      });
  EditorCommands editor(frame);
  editor.OnEdit(cmd::kPlay, [&](EditSession& edit) { program.listening.OnPlayRecording(edit); })
      .CheckedIf([&audio](CEngChildFrame&) { return audio.IsPlaying(); });
  editor.OnEdit(cmd::kRecord, [&](EditSession& edit) { OnRecord(frame, audio, edit.document()); })
      .CheckedIf([&audio](CEngChildFrame&) { return audio.IsRecording(); });
  editor.OnView(cmd::kAudioPanel, [&](CEngView& view) { OnAudioPanel(frame, program, view); });
  editor.OnView(cmd::kEditTimecodes,
                [&audio](CEngView& view) { EditTimecodes(view.edit(), audio, &view); });
}

void AddSettingsDialogs(CMainFrame& frame, CMMThread& audio) {
  SettingsDialogs& dialogs = GetSettingsDialogs(frame.services());
  dialogs.audio_recording = [&audio](QWidget* parent) { RunDialog(CAudioCfgDlg(audio, parent)); };
  dialogs.audio_playback = [&audio](QWidget* parent) {
    RunDialog(CAudioDlg(audio, nullptr, parent));
  };
  dialogs.timecodes = [&audio](QWidget* parent, CEngDoc* document, PageLayout& layout,
                               std::vector<FontEntry>& fonts) {
    RunDialog(CTCSetDlg(layout, fonts, audio, document ? document->cursor() : nullptr, parent));
  };
}

}  // namespace

void AddAudioPart(CMainFrame& frame) {
  auto& program = frame.services().Keep<ProgramAudio>(frame);
  CMMThread& audio = program.audio;
  frame.services().Offer<CMMThread>(audio);
  frame.services().Offer<SessionRecorder>(program);
  frame.services().Offer<SessionAudio>(program);
  frame.AddStage({.name = "Open audio system",
                  .start = Doing([&program] { program.Open(); }),
                  .undo = Doing([&program] { program.Close(); }),
                  .undo_name = "close audio system"});
  frame.AddTroubleReport([&audio] { return NameToQt(audio.DescribeTrouble()); });
  frame.AddStatusPane(
      {StatusPane::kOther, "PAUSED", QObject::tr("Audio is being recorded"), [&audio] {
         return PaneState{audio.IsRecordingPaused() ? "PAUSED" : "REC", audio.IsRecording()};
       }});
  AddCommands(frame, program);
  AddSettingsDialogs(frame, audio);
}

}  // namespace quorvex
