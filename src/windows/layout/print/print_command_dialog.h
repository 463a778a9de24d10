#pragma once

#include "document/model/print_command.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Insert print command": lets the user choose a command and enter what it needs.
class CPrtCmdDlg : public CDialogExt {
 public:
  explicit CPrtCmdDlg(QWidget* parent = nullptr);

  /// The chosen command. Its value is also the id of the string with its name.
  PrintCommandId command() const;
  /// The number that the command needs; for a command about elements, its OmitElementFlags;
  /// otherwise 0.
  int number() const;

 private:
  void ShowWhatCommandNeeds();
  int CheckedElements() const;
};

}  // namespace quorvex
