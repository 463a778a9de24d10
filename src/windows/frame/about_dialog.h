#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The version, and whose work the program uses under which licences.
class CAboutDlg : public CDialogExt {
 public:
  explicit CAboutDlg(QWidget* parent);
};

}  // namespace quorvex
