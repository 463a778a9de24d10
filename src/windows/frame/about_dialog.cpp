#include "windows/frame/about_dialog.h"

#include "settings/user_set.h"

namespace quorvex {

CAboutDlg::CAboutDlg(QWidget* parent) : CDialogExt(100, parent) {
  constexpr int kVersion = 1000;
  SetText(kVersion, "Version " + GetUserSet().session.program_version);
}

}  // namespace quorvex
