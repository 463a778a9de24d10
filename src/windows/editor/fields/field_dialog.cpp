#include "windows/editor/fields/field_dialog.h"

#include "command_ids.h"
#include "dialog_ids/edit_commands.h"
#include "string_ids/core.h"
#include "string_ids/edit_commands.h"
#include "windows/kit/file_picker.h"

namespace quorvex {

using namespace dlg::add_blank;

CFieldDlg::CFieldDlg(BlankDefinition preset, QWidget* parent)
    : CDialogExt(dlg::kAddBlank, parent), definition(std::move(preset)) {
  SetCaptionIcon(cmd::kBlankField);
  Bind(kLabel, definition.label);
  Bind(kSize, definition.size);
  Bind(kAdjustable, definition.adjustable);
  Bind(kVariable, definition.variable);
  Bind(kPrompt, definition.prompts);
  Bind(kListFile, definition.list_file);
  Bind(kFormula, definition.formula);
  Bind(kDeleteLine, definition.deletes_empty_line);
  Bind(kLast, definition.is_last);
  Bind(kCapitalize, definition.capitalizes);
  Bind(kRightFlush, definition.right_flush);
  Bind(kChangeFont, changes_font);
  EnableWhen(kSize, [this] { return !IsChecked(kAdjustable); });
  OnClick(kBrowse, [this] { Browse(); });
  Forbid(kListFile, u"\\/:*?\"<>|", str::kForbiddenInFileNames);
  for (const int id : {kLabel, kVariable, kListFile, kFormula}) {
    Forbid(id, BlankDefinition::kDelimiters, str::kNotInBlank);
  }
  FocusControl(kLabel);
}

void CFieldDlg::Forbid(int id, std::u16string_view characters, int alert) {
  const auto lacks_them = [this, id, characters] {
    return GetWideText(id).find_first_of(characters) == std::u16string::npos;
  };
  Require(id, lacks_them, alert);
}

void CFieldDlg::Browse() {
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, CFilePicker::kFileMustExist,
                     LoadResString(str::kTranscriptFilter), this);
  picker.SetFolder("LIST");
  if (RunDialog(picker)) SetText(kListFile, picker.GetFilePath().stem());
}

}  // namespace quorvex
