#pragma once

#include <filesystem>
#include <vector>

#include "jobs/delivery/delivery_tasks.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class RowTable;

/// "Delivery": the jobs with their pages and volumes, and the tasks to be done with each.
class CDeliveryDlg : public CDialogExt {
 public:
  explicit CDeliveryDlg(QWidget* parent = nullptr);

  std::vector<DeliveryJob> jobs;
  /// A copy of the user's tasks. It replaces them only with "Save changes permanently".
  std::vector<DeliveryTask> tasks;
  std::vector<bool> task_checked;

  /// Adds a transcript to the list, but only once. It must be directly in the folder JOB.
  void AddJob(const std::filesystem::path& transcript);
  /// Lets the user choose transcripts and adds them to the list.
  void AddJobs();
  std::vector<DeliveryTask> GetCheckedTasks() const;

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  enum Column { kTaskColumn, kEditColumn, kDeleteColumn };

  void FillJobs(int selected);
  void OnJobChosen();
  void StoreRanges();
  void ShowTasks();
  QIcon GetIcon(int row, int column) const;
  void OnEditTasks();
  void OnTaskClicked(int row, int column);
  void AddTask();

  RowTable& task_list_;
  int shown_job_ = 0;  ///< the job whose pages and volumes are in the fields
  bool edit_mode_ = false;
};

}  // namespace quorvex
