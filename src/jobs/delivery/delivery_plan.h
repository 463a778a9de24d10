#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/delivery/delivery_tasks.h"

namespace quorvex {

/// A task as it is done for one job.
struct DeliveryStep {
  DeliveryTask task;                         ///< with all its options
  std::filesystem::path output;              ///< the file that ASCII, PDF or bundle makes
  std::vector<std::filesystem::path> files;  ///< what is bundled or handed on
  std::vector<std::string> missing_types;    ///< were to be handed on, but the job has none
};

/// Which file each task makes or takes. A task takes what earlier ones have made, and where none
/// has, what lies in the folder from an earlier day. Nothing is changed yet.
std::vector<DeliveryStep> PlanDelivery(const DeliveryJob& job,
                                       const std::vector<DeliveryTask>& tasks,
                                       const std::filesystem::path& folder,
                                       const DocumentSettings& user);

}  // namespace quorvex
