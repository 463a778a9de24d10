#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits the address of the session server, which is used from the next start on, and the login for
/// cloud storage.
class CConfluxaSetupDlg : public CDialogExt {
 public:
  explicit CConfluxaSetupDlg(QWidget* parent = nullptr);

  void accept() override;
};

/// Runs the dialog. False when it was cancelled.
bool EditConfluxaSettings(QWidget* parent);

}  // namespace quorvex
