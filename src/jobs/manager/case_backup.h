#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/files/file_use.h"

namespace quorvex {

/// Where the packed jobs of a folder go in a backup. Two cases often give their jobs one name, so
/// each has its own folder there.
std::filesystem::path MakeFolderInBackup(const std::filesystem::path& backup,
                                         const std::filesystem::path& jobs);

/// After a backup of all work files: these are not those of cases, whose jobs are offered to be
/// packed and copied, too. `excluded`: see ZipSelectedJobs.
void OfferBackupOfCases(const std::filesystem::path& backup, std::string& excluded,
                        FileReleaser& release);

/// The jobs of cases that such a backup has in folders of their own, each packed.
std::vector<std::filesystem::path> ListArchivesOfCases(const std::filesystem::path& backup);
/// After a restore of all files: offers the jobs of cases, too.
void OfferRestoreOfCases(const std::filesystem::path& backup, FileReleaser& release);

}  // namespace quorvex
