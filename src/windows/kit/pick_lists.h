#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lets the user pick one row of a list. A digit picks the first row that begins with it and closes
/// the dialog.
class CPickDlg : public CDialogExt {
 public:
  CPickDlg(const std::vector<std::string>& items, int selection, QWidget* parent = nullptr);

  void SetPrompt(std::string_view prompt);

  int selection;  ///< the row to begin with; after OK the chosen one; -1 for none

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
};

/// Lets the user pick any number of rows.
class CPickMultiDlg : public CDialogExt {
 public:
  CPickMultiDlg(const std::vector<std::string>& items, std::vector<unsigned> selected,
                std::string_view prompt = {}, QWidget* parent = nullptr);

  std::vector<unsigned> selected;  ///< after OK, the chosen rows in ascending order

  void accept() override;
};

/// Asks which user to work as.
class CPickUDlg : public CDialogExt {
 public:
  explicit CPickUDlg(std::vector<std::filesystem::path> users, QWidget* parent = nullptr);

  /// The current user's file; after OK that of the chosen user.
  std::filesystem::path selected_file;

  void accept() override;
  void setVisible(bool visible) override;

 private:
  std::vector<std::filesystem::path> files_;
};

}  // namespace quorvex
