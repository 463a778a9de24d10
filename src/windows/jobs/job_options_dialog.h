#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Options of the file manager: what it leaves out of archives, what it writes into mail, and what
/// it asks before deleting. OK changes the user's settings.
class CJobOpDlg : public CDialogExt {
 public:
  explicit CJobOpDlg(QWidget* parent);
};

}  // namespace quorvex
