#pragma once

#include <string>

#include "settings/rules/rule_lists.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lets the user pick a prefix or suffix from a short list; typing its letter picks it at once.
/// Changes to the list stay, however the dialog ends.
class CPreSufDlg : public CDialogExt {
 public:
  CPreSufDlg(StringList& shortcuts, QWidget* parent);

  std::string affix;  ///< the chosen one, valid after OK

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ShowSelectedLine();
  void PickByLetter(QChar letter);

  StringList& shortcuts_;
};

}  // namespace quorvex
