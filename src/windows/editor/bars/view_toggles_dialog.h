#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CMainFrame;

/// Switches bars and small windows. Every change takes effect at once.
class CToggleViewDlg : public CDialogExt {
 public:
  CToggleViewDlg(CMainFrame& frame, QWidget* parent);

 private:
  /// Ties a check box to a command. While no window is open that has the command, the box changes
  /// `fallback` instead.
  void AddCommand(int id, int command, bool* fallback = nullptr);
  void AddSetting(int id, bool& setting);
  void AddToolbars();
  void AddSetupButtons();
  void Apply();

  CMainFrame& frame_;
};

}  // namespace quorvex
