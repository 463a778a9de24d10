#include "command_ids.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/modes/toggles_dialog.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictation.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

CTranThread* FindSession(const CMainFrame& frame) {
  const CEngDoc* const document = frame.FindTranslatingDocument();
  return document ? GetTranslationSession(*document) : nullptr;
}

/// Passes on only what the user has changed in the dialog: strokes can switch modes too, even while
/// it is open.
void ApplyToSession(const CToglDlg& dialog, StrokeMode shown_mode, bool shown_output,
                    bool is_replayed, CTranThread& session) {
  if (dialog.mode != shown_mode) session.SetStrokeMode(dialog.mode);
  const bool has_changed_output = dialog.realtime_output != shown_output;
  if (has_changed_output && is_replayed) {
    session.SwitchAsInReplay(dialog.realtime_output);
  } else if (has_changed_output && session.IsLive() &&
             dialog.realtime_output != session.IsOutputWanted()) {
    session.SetSendingOutput(dialog.realtime_output);
  }
  if (dialog.deny_saving) session.stage().SendToOutputs(OutputEvent::kMark);
  Dictation* const dictation = FindService<Dictation>();
  if (dictation && dialog.speech_input != dictation->IsMicrophoneOn()) {
    dictation->SwitchMicrophone(dialog.speech_input);
  }
}

void OnEditToggles(CMainFrame& frame) {
  UserSettings& settings = GetUserSet().settings;
  CToglDlg dialog(frame);
  dialog.letterkeys = settings.keyboard.letterkeys;
  dialog.insert = settings.edit.insert_mode;
  dialog.multiscan = settings.edit.scan_mode;
  const Dictation* const dictation = FindService<Dictation>();
  dialog.speech_input = dictation && dictation->IsMicrophoneOn();
  bool is_replayed = false;
  if (const CTranThread* const session = FindSession(frame)) {
    is_replayed = session->IsRunningReplayedCommand();
    dialog.mode = session->stroke_mode();
    dialog.realtime_output = is_replayed ? session->WasOnAirInReplay() : session->IsOutputWanted();
    dialog.external_input = session->writer() && session->writer()->previews_text();
  }
  const StrokeMode shown_mode = dialog.mode;
  const bool shown_output = dialog.realtime_output;
  if (!RunDialog(dialog)) return;
  if (CTranThread* const session = FindSession(frame)) {
    ApplyToSession(dialog, shown_mode, shown_output, is_replayed, *session);
  }
  settings.keyboard.letterkeys = dialog.letterkeys;
  settings.edit.insert_mode = dialog.insert;
  settings.edit.scan_mode = dialog.multiscan;
  frame.ApplySettings();
}

}  // namespace

void AddEditToggles(CMainFrame& frame) {
  frame.commands().On(cmd::kEditToggles, [&frame] { OnEditToggles(frame); });
}

}  // namespace quorvex
