#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// One of a list. A digit picks the first row that starts with it and closes the dialog.
class CPickDlg : public CDialogExt {
 public:
  CPickDlg(const std::vector<std::string>& items, int selection, QWidget* parent = nullptr);

  void SetPrompt(std::string_view prompt);

  int selection;  ///< the chosen row after OK; -1: none

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
};

/// Any number of a list.
class CPickMultiDlg : public CDialogExt {
 public:
  CPickMultiDlg(const std::vector<std::string>& items, std::vector<unsigned> selected,
                std::string_view prompt = {}, QWidget* parent = nullptr);

  std::vector<unsigned> selected;  ///< after OK the chosen rows in ascending order

  void accept() override;
};

/// Which user to work as.
class CPickUDlg : public CDialogExt {
 public:
  explicit CPickUDlg(std::vector<std::filesystem::path> users, QWidget* parent = nullptr);

  std::filesystem::path selected_file;  ///< the current user's at first; after OK the chosen one

  void accept() override;
  void setVisible(bool visible) override;

 private:
  std::vector<std::filesystem::path> files_;
};

}  // namespace quorvex
