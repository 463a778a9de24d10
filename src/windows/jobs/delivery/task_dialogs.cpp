#include "windows/jobs/delivery/task_dialogs.h"

#include "core/prompts.h"
#include "jobs/delivery/delivery_tasks.h"
#include "settings/user_set.h"
#include "string_ids/jobs.h"
#include "windows/jobs/delivery/transfer_dialog.h"
#include "windows/kit/pick_lists.h"
#include "windows/layout/ascii_dialog.h"
#include "windows/layout/print/pdf_dialog.h"
#include "windows/layout/print/print_dialog.h"

namespace quorvex {
namespace {

const DocumentSettings& Settings() { return GetUserSet().settings.document; }

/// Lets the user choose a name. Returns its index, or -1 when cancelled.
int Pick(const std::vector<std::string>& names, int first, QWidget* parent) {
  CPickDlg pick(names, first, parent);
  return RunDialog(pick) ? pick.selection : -1;
}

/// The names of the values that a task of this type can have, such as the styles of ASCII files;
/// empty for types without a value.
std::vector<std::string> ListValues(int type) {
  std::vector<std::string> names;
  if (type == kDeliverAscii) {
    for (const AsciiOptions& style : Settings().ascii_styles) names.push_back(style.name);
  } else if (type == kDeliverPrint || type == kDeliverPdf) {
    for (int kind = kPrintFullSized; kind <= kPrintIndexOnly; ++kind) {
      names.push_back(GetPrintKindName(kind));
    }
  }
  return names;
}

bool EditOptions(DeliveryTask& task, QWidget* parent) {
  if (IsTransfer(task)) return RunDialog(CTransferDlg(task, parent));
  switch (task.type) {
    case kDeliverPrint:
      return RunDialog(CPrintDlg(*task.print, CPrintDlg::Use::kTask, "1", parent));
    case kDeliverPdf:
      return RunDialog(CPDFDlg(*task.pdf, *task.print, "1", parent));
    case kDeliverAscii:
      if (!task.ascii) task.ascii.emplace();
      return RunDialog(CAsciiDlg(GetUserSet(), *task.ascii, parent));
    default:
      return true;
  }
}

}  // namespace

std::optional<DeliveryTask> AskForNewTask(QWidget* parent) {
  std::vector<std::string> types;
  for (const int type : kDeliveryTaskTypes) types.push_back(GetTaskTypeName(type));
  const int row = Pick(types, -1, parent);
  if (row < 0) return std::nullopt;
  DeliveryTask task;
  task.type = kDeliveryTaskTypes[row];
  if (const std::vector<std::string> values = ListValues(task.type); !values.empty()) {
    if (task.value = Pick(values, 0, parent); task.value < 0) return std::nullopt;
  }
  task.description = DescribeTask(task, Settings());
  if (IsTransfer(task) &&
      !(EditOptions(task, parent) && AskForText(str::kChangeDescription, task.description))) {
    return std::nullopt;
  }
  return task;
}

std::optional<DeliveryTask> EditDeliveryTask(const DeliveryTask& before, QWidget* parent) {
  DeliveryTask task = CompleteTask(before, Settings());
  if (task.type == kDeliverPdf && !before.pdf) task.pdf = Settings().pdf;
  if (!EditOptions(task, parent)) return std::nullopt;
  FollowOptions(task, before, Settings());
  AskForText(str::kChangeDescription, task.description);
  return task;
}

}  // namespace quorvex
