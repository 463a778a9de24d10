#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "layout/exports/ascii_file.h"
#include "settings/values/ascii_options.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Create ASCII": how a transcript is written as plain text, and what is done with the file.
/// Changes to the user's styles take effect while they are edited. This class also keeps their list
/// in order.
class CAsciiDlg : public CDialogExt {
 public:
  CAsciiDlg(CUserSet& user, std::filesystem::path output_path, QWidget* parent = nullptr);
  /// Edits the options of a delivery task. The styles only serve as presets.
  CAsciiDlg(CUserSet& user, AsciiOptions& task, QWidget* parent = nullptr);

  /// What to write and where. Call it after the dialog was accepted. The caller adds HTML and mail.
  AsciiFileJob GetJob() const;
  bool WantsMail() const { return mail_; }

  std::function<void()> open_user_settings;

  void accept() override;

 private:
  void ConnectControls();
  void ShowOptions();
  void StoreOptions();
  AsciiOptions& Options();
  void FillStyleList();
  void SelectStyle(int style);
  void AddStyle();
  void DeleteStyle();
  void ChooseOutput();
  void ChooseCopiesFolder();

  CUserSet& user_;
  AsciiOptions* task_ = nullptr;
  int style_ = 0;
  std::filesystem::path output_path_;
  std::string pages_ = "all";
  std::string volumes_;
  bool excerpt_ = false;
  bool mail_ = false;
};

}  // namespace quorvex
