#pragma once

#include "layout/print/multi_page_options.h"
#include "windows/kit/dialog_ext.h"

class QLabel;

namespace quorvex {

/// "Multi-page printout options": how reduced pages and the word index look. The settings change
/// only with OK.
class CMultiOptDlg : public CDialogExt {
 public:
  explicit CMultiOptDlg(PrintSettings& settings, QWidget* parent = nullptr);

  void accept() override;

 private:
  void BindValues();
  void SelectPreset();
  void ViewSample();
  const MultiPageOption& Option() const;
  std::size_t Element() const;
  void ShowOption();
  void ShowElement();
  void ChooseElementFont();
  void ChooseSettingsFile();

  PrintSettings& settings_;
  PrintSettings edited_;
  QLabel* sample_;
};

}  // namespace quorvex
