#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "settings/user_settings.h"

namespace quorvex {

/// A transcript that lies directly in the folder JOB, with ranges as the printing reads them.
struct DeliveryJob {
  std::string name;  ///< with the folder of its case among the jobs: "Smith/Day 1"
  std::string pages = "all";
  std::string volumes = "all";
};

/// The types as they are offered, which is also the order in which they build on each other.
inline constexpr DeliveryTaskType kDeliveryTaskTypes[] = {
    kDeliverPrint, kDeliverAscii, kDeliverPdf,  kDeliverBundle,
    kDeliverEmail, kDeliverCopy,  kDeliverMove,
};

/// Whether the task hands files on, as mail, copy and move do; the others make something.
bool IsTransfer(const DeliveryTask& task);

std::string GetTaskTypeName(int type);
/// Empty for an unknown kind.
std::string GetPrintKindName(int kind);
/// "PDF (Multi-page)": what a new task is called.
std::string DescribeTask(const DeliveryTask& task, const DocumentSettings& user);

/// Where a new task belongs: what makes files stands before what takes them.
std::size_t FindPlaceOfTask(const std::vector<DeliveryTask>& tasks, const DeliveryTask& task);

/// The task with the user's settings for the options that it lacks. It still lacks them when its
/// ASCII style is gone.
DeliveryTask CompleteTask(DeliveryTask task, const DocumentSettings& user);

/// Makes a task's value and description fit its options, after these were edited.
void FollowOptions(DeliveryTask& task, const DeliveryTask& before, const DocumentSettings& user);

}  // namespace quorvex
