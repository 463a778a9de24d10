#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/backup/backup_places.h"
#include "jobs/backup/disk_set_reader.h"
#include "jobs/files/file_use.h"

namespace quorvex {

/// What a backup offers.
struct BackupSource {
  std::filesystem::path folder;
  std::vector<std::string> names;  ///< as PathText writes them
  bool is_disk_set = false;        ///< the folder holds the first of several disks
};
BackupSource ReadBackupSource(const std::filesystem::path& folder);
/// Asks first when the folder is a later disk of a set, whose pieces would pass for whole files.
bool MayRestoreFrom(const std::filesystem::path& folder);

/// Brings files of a backup back, each whole or not at all, and returns where they are now. Asks
/// before it overwrites anything but user settings; the present user's are in force at once. Ends
/// with a message that all is done or names what is missing.
std::vector<std::filesystem::path> RestoreFiles(const BackupSource& source,
                                                const std::vector<std::string>& names,
                                                FileReleaser& releaser);

}  // namespace quorvex
