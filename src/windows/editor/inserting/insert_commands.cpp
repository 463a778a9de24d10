#include "command_ids.h"
#include "editor/fonts/run_fonts.h"
#include "editor/numbers/moments.h"
#include "editor/typing/typed_text.h"
#include "editor/words/word_commands.h"
#include "string_ids/edit_commands.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/inserting/graphic_dialog.h"
#include "windows/frame/services/affix_chooser.h"
#include "windows/kit/choosers/chars_dialog.h"
#include "windows/kit/choosers/time_date_dialog.h"
#include "windows/kit/file_picker.h"
#include "windows/layout/print/print_command_dialog.h"

namespace quorvex {
namespace {

/// Inserts text at the place where the cursor was before the user was asked. If that was the end of
/// the transcript, live text may have moved it along.
void InsertAt(EditSession& edit, const StayingPosition& place, std::u16string_view text) {
  edit.PlaceCursor(place);
  InsertTextAtCursor(edit, text);
}

void OnSpecialChar(CEngView& view) {
  const StayingPosition place(view.edit().cursor);
  const std::string face = GetFontAt(view.edit().cursor).face;
  const std::optional<char16_t> character = AskForSpecialChar(face, view.window());
  if (character) InsertAt(view.edit(), place, std::u16string(1, *character));
}

void OnInsertTimeDate(CEngView& view) {
  const StayingPosition place(view.edit().cursor);
  const auto text = AskForTimeDate(GetMomentOfText(view.edit().cursor), view.window());
  if (text) InsertAt(view.edit(), place, *text);
}

void OnPrefixSuffix(CEngView& view) {
  AttachAffix(view.edit(), FindService<AffixChooser>()->ChooseAffix(view.window()));
}

QString WhyNoAffix(CEngChildFrame& window) {
  return IsCursorOnWord(window.edit()) ? QString() : CEngView::tr("The cursor is not on a word.");
}

/// This and the next function return an empty text when the user cancels.
std::u16string AskForGraphic(CEngChildFrame& window) {
  GraphicPreview preview(window.edit().cursor);
  CGraphDlg dialog([&preview](const GraphicLink& link) { preview.Show(link); }, window.window());
  dialog.KeepClearOf(window.GetCaretLine());
  return RunDialog(dialog) ? dialog.link.ToText() : u"";
}

std::u16string AskForAttachment(CEngChildFrame& window) {
  CFilePicker picker(CFilePicker::kOpen, "pdf", {}, CFilePicker::kFileMustExist,
                     LoadResString(str::kAnyFileFilter), window.window());
  picker.SetFolder("JOB");
  if (!RunDialog(picker)) return {};
  return StdStringToWString(NameInFolder(window.edit().user(), "DOC", picker.GetFilePath()));
}

void OnInsertPrintCommand(CEngChildFrame& window) {
  CPrtCmdDlg dialog(window.window());
  if (!RunDialog(dialog)) return;
  const PrintCommandId command = dialog.command();
  std::u16string file;
  if (command == kGraphicCommand || command == kAttachmentCommand) {
    file = command == kGraphicCommand ? AskForGraphic(window) : AskForAttachment(window);
    if (file.empty()) return;
  }
  AddPrintCommand(window.edit(), command, dialog.number(), file);
}

}  // namespace

void AddInsertCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.OnView(cmd::kSpecialCharacter, OnSpecialChar);
  editor.OnView(cmd::kInsertTimeDate, OnInsertTimeDate);
  editor.OnView(cmd::kPrefixSuffix, OnPrefixSuffix).WhyNot(WhyNoAffix);
  editor.On(cmd::kPrintCommand, OnInsertPrintCommand);
}

}  // namespace quorvex
