#include "windows/editor/fonts/attributes_dialog.h"

#include "command_ids.h"
#include "dialog_ids/edit_commands.h"
#include "string_ids/editor.h"
#include "windows/kit/plain_mnemonics.h"

namespace quorvex {

CAttrDlg::CAttrDlg(DocumentSettings& measures, QWidget* parent)
    : CDialogExt(dlg::kAttributes, parent) {
  using namespace dlg::attributes;
  SetCaptionIcon(cmd::kTextAttributes);
  TakePlainMnemonics(*this);
  Bind(kUnderscore, attributes.underscore);
  Bind(kBold, attributes.bold);
  Bind(kItalics, attributes.italics);
  Bind(kSuperscript, attributes.superscript);
  Bind(kSubscript, attributes.subscript);
  Bind(kWeight, measures.bold_weight);
  Bind(kSuperSize, measures.superscript_size);
  Bind(kSuperVertical, measures.superscript_rise);
  Bind(kSubSize, measures.subscript_size);
  Bind(kSubVertical, measures.subscript_rise);
  OnUserChange(kSuperscript, [this] { SetChecked(kSubscript, false); });
  OnUserChange(kSubscript, [this] { SetChecked(kSuperscript, false); });
}

CAttribDlg::CAttribDlg(int type, QWidget* parent) : CDialogExt(dlg::kTextKind, parent) {
  SetCaptionIcon(cmd::kViewProperties);
  if (type <= kFieldText) {
    SetText(dlg::text_kind::kDescription, ResourceText(str::kKindTranslatedText + type));
  }
  FocusControl(dlg::kOk);
}

}  // namespace quorvex
