#pragma once

#include <string>

#include "settings/rules/rule_lists.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Picks a prefix or suffix from the user's short list, at once by its letter. Changes of the list
/// stay however the dialog ends.
class CPreSufDlg : public CDialogExt {
 public:
  CPreSufDlg(StringList& shortcuts, QWidget* parent);

  std::string affix;  ///< after OK

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ShowSelectedLine();
  void PickByLetter(QChar letter);

  StringList& shortcuts_;
};

}  // namespace quorvex
