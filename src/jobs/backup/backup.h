#pragma once

#include <filesystem>
#include <vector>

#include "jobs/backup/backup_places.h"
#include "jobs/backup/disk_set_writer.h"
#include "jobs/backup/missing_files.h"

namespace quorvex {

/// Copies files into a folder, after saving what is open of them; in the folder FLOPPY they become
/// a set of disks. Ends with a message that all is done or names what is missing, and returns false
/// then. A file that the user didn't want overwritten isn't missing; what is `missing` already is
/// named too.
bool BackupFiles(const std::vector<std::filesystem::path>& files,
                 const std::filesystem::path& destination,
                 const FreeSpace& free_space = GetFreeSpace, MissingFiles missing = {});

/// After a backup of all work files into this folder: names the folders of jobs that are not in it.
void TellOfFoldersLeftOut(const std::filesystem::path& destination);

}  // namespace quorvex
