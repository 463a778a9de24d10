#pragma once

#include "settings/keys/macro_names.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lets the user choose one of a group of macros, by a click or by keys and Enter.
class CMacroGroupDlg : public CDialogExt {
 public:
  explicit CMacroGroupDlg(MacroGroup group, QWidget* parent = nullptr);

  /// Of the chosen macro; 0 for none.
  int command() const;

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  const MacroGroup group_;
};

}  // namespace quorvex
