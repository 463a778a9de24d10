#pragma once

#include <filesystem>
#include <vector>

#include "jobs/backup/backup_places.h"
#include "jobs/backup/disk_set_writer.h"
#include "jobs/backup/missing_files.h"

namespace quorvex {

/// Copies files into a folder, after saving what is open of them; in the folder FLOPPY they become
/// a set of disks. Returns what is missing. A file that the user didn't want overwritten isn't.
MissingFiles CopyToBackup(const std::vector<std::filesystem::path>& files,
                          const std::filesystem::path& destination,
                          const FreeSpace& free_space = GetFreeSpace);
/// Says that all is done or names what is missing.
void TellOfBackup(const MissingFiles& missing, const std::filesystem::path& destination);

/// Copies files and ends with that message; false when some are missing. What is `missing` already
/// is named too.
bool BackupFiles(const std::vector<std::filesystem::path>& files,
                 const std::filesystem::path& destination,
                 const FreeSpace& free_space = GetFreeSpace, MissingFiles missing = {});

}  // namespace quorvex
