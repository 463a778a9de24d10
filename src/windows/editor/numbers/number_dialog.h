#pragma once

#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows a number in the form that the user chooses.
class CNumDlg : public CDialogExt {
 public:
  CNumDlg(std::string input, QWidget* parent);

  /// As ConvertNumber gives it.
  std::string GetConverted() const;

 private:
  void FillLists();
  void ChooseTemplate(int index);
  void EditSettings();
  void ShowOutput();

  bool has_currency_ = false;  ///< until the user chooses one, that of the text counts
};

}  // namespace quorvex
