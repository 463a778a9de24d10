#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// What the file manager leaves out of archives, writes into mail and asks before deleting. OK
/// changes the user's settings.
class CJobOpDlg : public CDialogExt {
 public:
  explicit CJobOpDlg(QWidget* parent);
};

}  // namespace quorvex
