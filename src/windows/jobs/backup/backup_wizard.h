#pragma once

#include <filesystem>
#include <vector>

#include "jobs/backup/backup.h"
#include "windows/kit/wizard.h"

namespace quorvex {

/// Asks what to back up and where, and does it. If the files are known already, call BackupFiles
/// instead.
class CWizBackup : public CWizDlg {
 public:
  explicit CWizBackup(QWidget* parent);

 protected:
  void ExchangePage() override;
  void PreviousPage() override;
  void NextPage() override;

 private:
  bool IsWanted(int id) const;
  void MakeBackup();

  int main_dictionary_ = 1;
  int user_settings_ = 1;
  int work_files_ = 0;
  int place_ = static_cast<int>(GetUsualPlace());
  std::vector<std::filesystem::path> chosen_users_;
  std::vector<std::filesystem::path> chosen_work_;
};

}  // namespace quorvex
