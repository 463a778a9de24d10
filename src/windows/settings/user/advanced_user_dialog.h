#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Advanced user settings": start, password, folders, and the way back to the saved settings.
class CUADataDlg : public CDialogExt {
 public:
  CUADataDlg(const SheetContext& context, QWidget* parent);

  /// Whether the settings have been read anew: nothing that a page shows may be stored over them.
  bool has_reverted() const { return has_reverted_; }

 private:
  void BindPassword();
  void BindFolder(int button, int field, const char* name);
  void ShowFolders();
  void Revert();

  const SheetContext context_;
  std::vector<std::pair<int, const char*>> folders_;  ///< field and name
  bool password_typed_ = false;
  bool has_reverted_ = false;
};

}  // namespace quorvex
