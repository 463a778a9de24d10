#pragma once

#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows a number in the form that the user chooses.
class CNumDlg : public CDialogExt {
 public:
  CNumDlg(std::string input, QWidget* parent);

  /// The converted number, as ConvertNumber returns it.
  std::string GetConverted() const;

 private:
  void FillLists();
  void ChooseTemplate(int index);
  void EditSettings();
  void ShowOutput();

  bool has_currency_ = false;  ///< whether the user has chosen one; otherwise the text's is used
};

}  // namespace quorvex
