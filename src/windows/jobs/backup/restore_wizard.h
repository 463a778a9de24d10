#pragma once

#include <string>
#include <vector>

#include "jobs/backup/restore.h"
#include "windows/kit/wizard.h"

namespace quorvex {

/// Asks where a backup is and which of its files are wanted, and restores them. Packed jobs are
/// unpacked.
class CWizRestore : public CWizDlg {
 public:
  explicit CWizRestore(QWidget* parent);

 protected:
  void ExchangePage() override;
  void NextPage() override;

 private:
  bool OpenSource();
  void Restore();
  std::vector<std::filesystem::path> RestoreChosen();

  int place_ = static_cast<int>(GetUsualPlace());
  BackupSource source_;
  std::vector<std::string> chosen_;
};

}  // namespace quorvex
