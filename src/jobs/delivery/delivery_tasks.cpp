#include "jobs/delivery/delivery_tasks.h"

#include <algorithm>

#include "core/resources.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

std::ptrdiff_t RankOf(const DeliveryTask& task) {
  return std::ranges::find(kDeliveryTaskTypes, task.type) - std::begin(kDeliveryTaskTypes);
}

bool HasStyle(const DocumentSettings& user, int style) {
  return style >= 0 && style < std::ssize(user.ascii_styles);
}

/// Copies, drafts and excerpts were chosen for the last printout only.
PrintSettings UsersPrintSettings(const DocumentSettings& user, int kind) {
  PrintSettings settings = user.print;
  settings.multi_print = kind;
  settings.copies = 1;
  settings.draft_mode = 0;
  settings.excerpt = 0;
  return settings;
}

}  // namespace

bool IsTransfer(const DeliveryTask& task) {
  return task.type == kDeliverEmail || task.type == kDeliverCopy || task.type == kDeliverMove;
}

std::string GetTaskTypeName(int type) { return LoadResString(str::kTaskPrint + type); }

std::string GetPrintKindName(int kind) {
  if (kind < kPrintFullSized || kind > kPrintIndexOnly) return {};
  return LoadResString(str::kPrintFullSized + kind);
}

std::string DescribeTask(const DeliveryTask& task, const DocumentSettings& user) {
  switch (task.type) {
    case kDeliverPrint:
      return "print (" + GetPrintKindName(task.value) + ')';
    case kDeliverPdf:
      return "PDF (" + GetPrintKindName(task.value) + ')';
    case kDeliverAscii:
      return "ASCII (" + CompleteTask(task, user).ascii.value_or(AsciiOptions()).name + ')';
    default:
      return GetTaskTypeName(task.type);
  }
}

std::size_t FindPlaceOfTask(const std::vector<DeliveryTask>& tasks, const DeliveryTask& task) {
  if (IsTransfer(task)) return tasks.size();
  const auto later = std::ranges::find_if(
      tasks, [&](const DeliveryTask& other) { return RankOf(other) > RankOf(task); });
  return static_cast<std::size_t>(later - tasks.begin());
}

DeliveryTask CompleteTask(DeliveryTask task, const DocumentSettings& user) {
  const bool prints = task.type == kDeliverPrint || task.type == kDeliverPdf;
  if (prints && !task.print) task.print = UsersPrintSettings(user, task.value);
  if (task.type == kDeliverPdf && !task.pdf) task.pdf = PdfOptions();
  if (task.type == kDeliverBundle && !task.bundle) task.bundle = BundleOptions();
  if (task.type == kDeliverAscii && !task.ascii && HasStyle(user, task.value)) {
    task.ascii = user.ascii_styles[task.value];
  }
  if (IsTransfer(task) && !task.transfer) task.transfer = TransferOptions{{}, {}, task.type};
  return task;
}

void FollowOptions(DeliveryTask& task, const DeliveryTask& before, const DocumentSettings& user) {
  if (task.print && (!before.print || before.print->multi_print != task.print->multi_print)) {
    task.value = task.print->multi_print;
    task.description =
        task.type == kDeliverPrint ? GetPrintKindName(task.value) : DescribeTask(task, user);
  }
  if (task.ascii && (!before.ascii || before.ascii->name != task.ascii->name)) {
    const auto style = std::ranges::find(user.ascii_styles, task.ascii->name, &AsciiOptions::name);
    if (style != user.ascii_styles.end()) {
      task.value = static_cast<int>(style - user.ascii_styles.begin());
    }
    task.description = DescribeTask(task, user);
  }
}

}  // namespace quorvex
