#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "User": whose settings these are, and the files that they are in.
class CUDataDlg : public SheetPage {
 public:
  /// The value of `result()` when the sheet was closed to open the document setup wizard.
  static constexpr int kWizardWanted = 2;

  explicit CUDataDlg(const SheetContext& context);

 private:
  void StoreName();
  /// Calls `replace`, which may load other settings, and opens the main dictionary that these name.
  /// If `replace` returns true, the sheet is closed.
  void Replace(const std::function<bool()>& replace);
  void EditDictionaries();
  void ExportParts();
  bool ImportParts();
  void StartWizard();
};

}  // namespace quorvex
