#include "windows/kit/hidden_dialog.h"

#include "dialog_ids/lists.h"

namespace quorvex {

CHiddenDlg::CHiddenDlg(const AnyText& text, QWidget* parent) : CDialogExt(dlg::kDetails, parent) {
  SetText(dlg::details::kText, text);
}

}  // namespace quorvex
