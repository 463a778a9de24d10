#include "command_ids.h"
#include "core/files/path_text.h"
#include "editor/find/scans.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/fields/field_dialog.h"
#include "windows/editor/fields/form_dialog.h"
#include "windows/editor/fonts/font_commands.h"
#include "windows/frame/list_file_dialog.h"

namespace quorvex {
namespace {

void OnBlankField(CEngView& view) {
  EditSession& edit = view.edit();
  std::optional<Blank> old = FindBlankAt(edit.cursor);
  // A blank that has been filled in holds text of the record, which must not be replaced.
  if (old && old->IsFilled()) old.reset();
  CFieldDlg dialog(old ? BlankDefinition::FromText(old->text) : BlankDefinition{}, view.window());
  if (!RunDialog(dialog)) return;
  PutBlank(edit, old, dialog.definition, dialog.changes_font);
  if (dialog.changes_font) AskAndChangeFont(view);
}

/// Lets the user choose from the list of a blank. When the user wants to edit the list instead,
/// `to_edit` gets its file.
ListAnswer AskList(CEngChildFrame& window, const BlankDefinition& blank,
                   std::filesystem::path& to_edit) {
  const std::string name = EscapedText(blank.list_file);
  CListDlg list(name, blank.label, window.window());
  list.KeepClearOf(window.GetCaretLine());
  if (RunDialog(list)) return {ListAnswer::kChosen, list.Text};
  switch (list.result()) {
    case CListDlg::kNext:
      return {ListAnswer::kNext};
    case CListDlg::kBack:
      return {ListAnswer::kBack};
    case CListDlg::kEditList:
      to_edit = ListFilePath(name);
      return {ListAnswer::kStop};
    default:
      return {};
  }
}

void OnFillInBlanks(CMainFrame& frame, CEngChildFrame& window) {
  EditSession& edit = window.edit();
  std::filesystem::path to_edit;
  FormFiller filler(
      edit, [&](const BlankDefinition& blank) { return AskList(window, blank, to_edit); },
      TakeOfferedBlank(edit));
  if (filler.Next()) RunDialog(CFormDlg(filler, window));
  edit.Move([&] { edit.ClearBlock(); });
  if (!to_edit.empty()) frame.windows().Open(to_edit);
}

}  // namespace

void AddFieldCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.OnView(cmd::kBlankField, OnBlankField);
  editor.On(cmd::kFillInBlanks,
            [&frame](CEngChildFrame& window) { OnFillInBlanks(frame, window); });
}

}  // namespace quorvex
