#pragma once

#include <optional>
#include <string>

#include "settings/values/delivery_task.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Transfer files": which files of a job a task mails, copies or moves, and where to. Only OK
/// changes the task.
class CTransferDlg : public CDialogExt {
 public:
  explicit CTransferDlg(DeliveryTask& task, QWidget* parent = nullptr);

  void accept() override;

 private:
  void FillDestinations();
  void OnAddDestination();
  void OnDeleteDestination();
  std::optional<std::string> AskForFolder();

  DeliveryTask& task_;
  TransferOptions options_;
};

}  // namespace quorvex
