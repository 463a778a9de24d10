#include "windows/settings/pages/edit_page.h"

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"

namespace quorvex {

using namespace dlg::edit_page;

CUEditDlg::CUEditDlg(const SheetContext& context)
    : SheetPage(dlg::kEditPage, cmd::kOpenText, OnEscape::kKeepTyped, context) {
  EditSettings& edit = settings().edit;
  Bind(kSpaceCommands, edit.space_commands);
  Bind(kReverseSlash, edit.swap_question_and_slash);
  Bind(kJumpPunctuation, edit.move_punc_left);
  Bind(kPunctuationToggle, edit.punc_toggle);
  Bind(kAutoCap, edit.autocap);
  Bind(kEditStation, edit.edit_station);
  Bind(kSpeechAutoPlay, edit.play_dictation_in_globals);
  BindChoice(kStitch, edit.stitch_mode, {0, 1, 2});
  BindChoice(kAudioAuto, edit.typing_moves_playback, {0, 1, 2, 3});
  Bind(kAutoBackup, edit.autobackup);
  Bind(kGlobalAfterScan, edit.auto_highlight);
  Bind(kAutoSpell, edit.auto_spell);
  Bind(kGlobalWizard, edit.global_wizard);
  Bind(kDetectConflicts, edit.make_conflicts);
  Bind(kDictionary, edit.global_destination);
  Bind(kCapped, edit.global_destination_of_names);

  const SettingsDialogs& dialogs = context.dialogs;
  OnDialogButton(kKeyboard, dialogs.keyboard);
  OnDialogButton(kByLines, dialogs.by_lines);
  OnDialogButton(kSpellOptions, dialogs.spell_options);
  OnButton(kMacros, [this] {
    if (context_.dialogs.macros(this)) CloseSheet();
  });
  OnButton(kPlayback, [this] { OpenPlayback(); });
}

/// If a transcript is active, its audio control panel opens, in which the settings can be tried
/// out. Otherwise the dialog that only edits them.
void CUEditDlg::OpenPlayback() {
  CommandRouter& router = context_.frame.router();
  if (context_.opened_by_command && context_.transcript() && router.Knows(cmd::kAudioPanel)) {
    router.Post(cmd::kAudioPanel);
  } else {
    context_.dialogs.audio_playback(this);
  }
}

}  // namespace quorvex
