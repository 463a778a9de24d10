#pragma once

#include "document/model/print_command.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Insert print command": one of the commands, and what it needs to know.
class CPrtCmdDlg : public CDialogExt {
 public:
  explicit CPrtCmdDlg(QWidget* parent = nullptr);

  /// Also the number of its name among the strings.
  PrintCommandId command() const;
  /// Its number, or the OmitElementFlags of a command for elements; else 0.
  int number() const;

 private:
  void ShowWhatCommandNeeds();
  int CheckedElements() const;
};

}  // namespace quorvex
