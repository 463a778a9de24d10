#pragma once

#include <filesystem>
#include <vector>

#include "jobs/files/file_use.h"

namespace quorvex {

/// After users' settings have come back: puts those of the present user into force, or offers to go
/// on as another one. Where they name folders that can't be made on this computer, the user may
/// take others. `job_folder` is where the jobs of the backup went.
void TakeUpRestoredUsers(const std::vector<std::filesystem::path>& restored,
                         const std::filesystem::path& job_folder, FileReleaser& releaser);

}  // namespace quorvex
