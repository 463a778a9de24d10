#include "windows/frame/about_dialog.h"

#include "dialog_ids/frame.h"
#include "settings/user_set.h"

namespace quorvex {

CAboutDlg::CAboutDlg(QWidget* parent) : CDialogExt(dlg::kAbout, parent) {
  SetText(dlg::about::kVersion, "Version " + GetUserSet().session.program_version);
}

}  // namespace quorvex
