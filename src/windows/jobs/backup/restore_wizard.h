#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/backup/restore.h"
#include "windows/kit/wizard.h"

namespace quorvex {

/// Asks where a backup is and which of its files are wanted, and restores them.
class CWizRestore : public CWizDlg {
 public:
  explicit CWizRestore(QWidget* parent);

  /// The paths of the files that were restored completely.
  const std::vector<std::filesystem::path>& restored() const { return restored_; }

 protected:
  void ExchangePage() override;
  void NextPage() override;

 private:
  bool OpenSource();
  void Restore();

  int place_ = static_cast<int>(GetUsualPlace());
  BackupSource source_;
  std::vector<std::string> chosen_;
  std::vector<std::filesystem::path> restored_;
};

}  // namespace quorvex
