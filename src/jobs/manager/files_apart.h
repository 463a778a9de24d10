#pragma once

#include <filesystem>
#include <vector>

#include "jobs/manager/job_scan.h"

namespace quorvex {

/// Notes, recordings and dictionaries that a job has in folders of their own. They go with the job
/// when it is selected as a whole; there are none otherwise.
std::vector<std::filesystem::path> FindFilesApart(const std::filesystem::path& folder,
                                                  const CJobInfo& job);

}  // namespace quorvex
