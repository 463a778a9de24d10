#include "command_ids.h"
#include "core/text/code_page.h"
#include "editor/numbers/number_conversion.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/numbers/number_dialog.h"
#include "windows/editor/numbers/vocabulary_dialog.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/storable_text.h"

namespace quorvex {
namespace {

void OnConvertNumbers(CEngChildFrame& window) {
  EditSession& edit = window.edit();
  const bool had_block = !edit.block.IsEmpty();
  if (!MarkNumber(edit)) return;
  const std::u16string marked = GetBlockText(edit.block);
  // Numbers are converted as text of the user's code page. If the marked words have letters that it
  // lacks, they would be lost.
  if (CheckStorableText(marked)) {
    CNumDlg dialog(WStringToStdString(marked), window.window());
    dialog.KeepClearOf(window.GetCaretLine());
    if (RunDialog(dialog)) ReplaceNumber(edit, dialog.GetConverted());
  }
  if (!had_block) edit.Move([&] { edit.ClearBlock(); });
}

}  // namespace

void AddNumberCommands(CMainFrame& frame) {
  EditorCommands(frame).On(cmd::kConvertNumbers, OnConvertNumbers);
  GetSettingsDialogs(frame.services()).number_vocabulary = [](QWidget* parent) {
    RunDialog(CNumVocDlg(parent));
  };
}

}  // namespace quorvex
