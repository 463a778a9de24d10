#pragma once

#include "settings/keys/macro_names.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lets the user choose a macro from a group, by clicking it or by typing its keys and Enter.
class CMacroGroupDlg : public CDialogExt {
 public:
  explicit CMacroGroupDlg(MacroGroup group, QWidget* parent = nullptr);

  /// The command of the chosen macro; 0 if there is none.
  int command() const;

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  const MacroGroup group_;
};

}  // namespace quorvex
