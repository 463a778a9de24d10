#include "windows/jobs/delivery/delivery_dialog.h"

#include <QApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/delivery.h"
#include "document/files/job_files.h"
#include "settings/user_set.h"
#include "string_ids/jobs.h"
#include "windows/jobs/delivery/task_dialogs.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/row_table.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

using namespace dlg::delivery;

int CommandOfTask(int type) {
  switch (type) {
    case kDeliverPrint:
      return cmd::kPrint;
    case kDeliverAscii:
      return cmd::kCreateAscii;
    case kDeliverEmail:
      return cmd::kInternetSupport;
    case kDeliverCopy:
    case kDeliverMove:
      return cmd::kFileManagement;
    case kDeliverPdf:
      return cmd::kCreatePdf;
    case kDeliverBundle:
      return cmd::kDelivery;
    default:
      return cmd::kOpenText;
  }
}

}  // namespace

CDeliveryDlg::CDeliveryDlg(QWidget* parent)
    : CDialogExt(dlg::kDelivery, parent),
      tasks(GetUserSet().settings.document.tasks),
      task_checked(tasks.size(), true),
      task_list_(Control<RowTable>(kTasks)) {
  SetCaptionIcon(cmd::kDelivery);
  FillJobs(-1);
  ShowTasks();
  // Runs after the click has been handled, since the list can't be filled anew during its own
  // click. By then OK may have closed the dialog, and the jobs are being delivered.
  OnUserChange(kJobs, [this] {
    QMetaObject::invokeMethod(
        this,
        [this] {
          if (isVisible()) OnJobChosen();
        },
        Qt::QueuedConnection);
  });
  for (const int range : {kPages, kVolumes}) OnUserChange(range, [this] { StoreRanges(); });
  OnClick(kEditTasks, [this] { OnEditTasks(); });
  connect(&task_list_, &RowTable::clicked, this,
          [this](const QModelIndex& cell) { OnTaskClicked(cell.row(), cell.column()); });
  task_list_.installEventFilter(this);
}

void CDeliveryDlg::accept() {
  if (IsChecked(kSave)) GetUserSet().settings.document.tasks = tasks;
  CDialogExt::accept();
}

// --- Jobs

void CDeliveryDlg::AddJob(const std::filesystem::path& transcript) {
  const std::filesystem::path title = transcript.stem();
  const std::string name = PathText(GetCaseOf(transcript.parent_path()) / title);
  if (!HasExtension(transcript, "qvx") || std::ranges::count(jobs, name, &DeliveryJob::name) > 0) {
    return;
  }
  if (!IsJob(transcript)) {
    ShowAlert(str::kDeliversOnlyJobs, Buttons::kOk, PathText(title));
    return;
  }
  jobs.push_back({name});
  FillJobs(shown_job_);
  OnJobChosen();
}

void CDeliveryDlg::AddJobs() {
  const int before = static_cast<int>(jobs.size());
  CFilePicker picker(CFilePicker::kOpen, "qvx", {},
                     CFilePicker::kAllowMultiSelect | CFilePicker::kFileMustExist,
                     "(*.qvx)|*.qvx||", isVisible() ? this : parentWidget());
  picker.SetFolder("JOB");
  if (RunDialog(picker)) {
    for (const std::filesystem::path& transcript : picker.GetFilePaths()) AddJob(transcript);
  }
  FillJobs(before < std::ssize(jobs) ? before : shown_job_);
  if (!jobs.empty()) OnJobChosen();
}

void CDeliveryDlg::FillJobs(int selected) {
  std::vector<std::string> names;
  for (const DeliveryJob& job : jobs) names.push_back(job.name);
  names.push_back(LoadResString(str::kAddDeliveryJobs));
  SetItems(kJobs, names);
  SetNumber(kJobs, selected);
}

void CDeliveryDlg::OnJobChosen() {
  const int row = GetNumber(kJobs);
  // One click can report several changes. The first may already have opened the dialog that adds
  // jobs.
  const bool is_asking = QApplication::activeModalWidget() != this && isVisible();
  if (row == std::ssize(jobs) && !is_asking) return AddJobs();
  if (row < 0 || row >= std::ssize(jobs)) return;
  shown_job_ = row;
  SetText(kPages, jobs[row].pages);
  SetText(kVolumes, jobs[row].volumes);
}

void CDeliveryDlg::StoreRanges() {
  if (jobs.empty()) return;
  jobs[shown_job_].pages = GetText(kPages);
  jobs[shown_job_].volumes = GetText(kVolumes);
}

// --- Tasks

std::vector<DeliveryTask> CDeliveryDlg::GetCheckedTasks() const {
  std::vector<DeliveryTask> checked;
  for (std::size_t i = 0; i < tasks.size(); ++i) {
    if (task_checked[i]) checked.push_back(tasks[i]);
  }
  return checked;
}

void CDeliveryDlg::ShowTasks() {
  const auto is_task = [this](int row) { return row < std::ssize(tasks); };
  task_list_.SetSource({
      .count = [this] { return static_cast<int>(tasks.size()) + (edit_mode_ ? 1 : 0); },
      .text = [this, is_task](int row, int column) -> AnyText {
        if (column != kTaskColumn) return {};
        return is_task(row) ? tasks[row].description : LoadResString(str::kAddDeliveryTask);
      },
      .icon = [this](int row, int column) { return GetIcon(row, column); },
      .color = {},
      .is_checked = [this, is_task](int row) -> std::optional<bool> {
        if (!is_task(row)) return std::nullopt;
        return task_checked[row];
      },
      .set_checked =
          [this, is_task](int row, bool checked) {
            if (is_task(row)) task_checked[row] = checked;
          },
  });
}

QIcon CDeliveryDlg::GetIcon(int row, int column) const {
  if (row == std::ssize(tasks)) {
    return column == kTaskColumn ? CommandIcon(cmd::kUserSettings) : QIcon();
  }
  if (column == kDeleteColumn) return StyleIcon("delete");
  return CommandIcon(column == kEditColumn ? cmd::kUserSettings : CommandOfTask(tasks[row].type));
}

void CDeliveryDlg::OnEditTasks() {
  edit_mode_ = true;
  task_list_.SetColumns({ResourceText(str::kDeliveryTasks), {}, {}});
  QHeaderView& header = *task_list_.horizontalHeader();
  header.setStretchLastSection(false);
  header.setSectionResizeMode(QHeaderView::ResizeToContents);
  header.setSectionResizeMode(kTaskColumn, QHeaderView::Stretch);
  task_list_.setToolTip(tr("F2 edits a task, Delete removes it, Insert adds one."));
  task_list_.Refresh();
  FocusControl(kTasks);
  ShowControl(kEditTasks, false);
  ShowControl(kSave);
}

void CDeliveryDlg::OnTaskClicked(int row, int column) {
  if (!edit_mode_ || row < 0) return;
  if (row == std::ssize(tasks)) {
    AddTask();
  } else if (column == kDeleteColumn) {
    tasks.erase(tasks.begin() + row);
    task_checked.erase(task_checked.begin() + row);
  } else if (column == kEditColumn) {
    if (const auto edited = EditDeliveryTask(tasks[row], this)) tasks[row] = *edited;
  }
  task_list_.Refresh();
}

void CDeliveryDlg::AddTask() {
  const std::optional<DeliveryTask> task = AskForNewTask(this);
  if (!task) return;
  const auto place = static_cast<std::ptrdiff_t>(FindPlaceOfTask(tasks, *task));
  tasks.insert(tasks.begin() + place, *task);
  task_checked.insert(task_checked.begin() + place, true);
}

/// Keys that do the same as clicks on the pictures in a row.
bool CDeliveryDlg::eventFilter(QObject* watched, QEvent* event) {
  if (watched != &task_list_ || event->type() != QEvent::KeyPress || !edit_mode_) {
    return CDialogExt::eventFilter(watched, event);
  }
  const QModelIndex cell = task_list_.currentIndex();
  const int add_row = static_cast<int>(tasks.size());
  const int key = static_cast<QKeyEvent*>(event)->key();
  if (key == Qt::Key_Insert) {
    OnTaskClicked(add_row, kTaskColumn);
  } else if (key == Qt::Key_F2) {
    OnTaskClicked(cell.row(), kEditColumn);
  } else if (key == Qt::Key_Delete && cell.row() != add_row) {
    OnTaskClicked(cell.row(), kDeleteColumn);
  } else if (key == Qt::Key_Space && (cell.row() == add_row || cell.column() != kTaskColumn)) {
    OnTaskClicked(cell.row(), cell.column());
  } else {
    return false;
  }
  return true;
}

}  // namespace quorvex
