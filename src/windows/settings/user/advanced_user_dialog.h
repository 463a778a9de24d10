#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Advanced user settings": what happens at the start, the password, the folders, and a button
/// that restores the saved settings.
class CUADataDlg : public CDialogExt {
 public:
  CUADataDlg(const SheetContext& context, QWidget* parent);

  /// Whether the saved settings have been restored. Then no page may store what it still shows.
  bool has_reverted() const { return has_reverted_; }

 private:
  void BindPassword();
  void BindFolder(int button, int field, const char* name);
  void ShowFolders();
  void Revert();

  const SheetContext context_;
  std::vector<std::pair<int, const char*>> folders_;  ///< the field and the folder's name
  bool password_typed_ = false;
  bool has_reverted_ = false;
};

}  // namespace quorvex
