#include "windows/editor/fonts/font_commands.h"

#include "command_ids.h"
#include "editor/utilities/document_utilities.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/fonts/attributes_dialog.h"
#include "windows/editor/fonts/fonts_dialog.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/hidden_dialog.h"

namespace quorvex {
namespace {

void AskAndChangeAttributes(CEngView& view) {
  EditSession& edit = view.edit();
  DocumentSettings& measures = edit.user().settings.document;
  CAttrDlg dialog(measures, view.window());
  if (!RunDialog(dialog)) return;
  ChangeRunFont(edit, WithAttributes(GetRunFont(edit), dialog.attributes, measures));
}

}  // namespace

void AskAndChangeFont(CEngView& view) {
  // A copy, because the document's table of fonts may grow while the user chooses.
  const FontEntry present = GetRunFont(view.edit());
  if (const auto font = ChooseFont(view.window(), present)) ChangeRunFont(view.edit(), *font);
}

void AddFontCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.OnView(cmd::kFont, AskAndChangeFont);
  editor.OnView(cmd::kTextAttributes, AskAndChangeAttributes);
  editor.OnView(cmd::kViewProperties, [](CEngView& view) {
    RunDialog(CAttribDlg(view.edit().cursor.GetTextType(), view.window()));
  });
  editor.OnView(cmd::kHiddenText, [](CEngView& view) {
    RunDialog(CHiddenDlg(GetHiddenText(view.edit().cursor.GetParagraph()), view.window()));
  });
  GetSettingsDialogs(frame.services()).font_table = [](QWidget* parent, auto& fonts,
                                                       bool is_master) {
    RunDialog(CFontsDlg(fonts, is_master, parent));
  };
}

}  // namespace quorvex
