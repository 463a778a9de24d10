#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "User": whose settings these are, and their files.
class CUDataDlg : public SheetPage {
 public:
  /// The result of a sheet that was left for the document setup wizard.
  static constexpr int kWizardWanted = 2;

  explicit CUDataDlg(const SheetContext& context);

 private:
  void StoreName();
  /// The main dictionary follows the new settings. The sheet ends when `replace` returns true.
  void Replace(const std::function<bool()>& replace);
  void EditDictionaries();
  void ExportParts();
  bool ImportParts();
  void StartWizard();
};

}  // namespace quorvex
