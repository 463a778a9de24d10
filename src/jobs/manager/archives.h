#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/backup/missing_files.h"
#include "jobs/files/file_use.h"
#include "jobs/manager/job_folder.h"

namespace quorvex {

struct ZippedJobs {
  /// Those that were written, and those that were all that was selected of their job.
  std::vector<std::filesystem::path> archives;
  MissingFiles missing;     ///< selected, and in none of them
  bool has_failed = false;  ///< for some job, which the user has been told
  bool is_cancelled = false;
};

/// One archive for each job with selected files, beside them; a whole job's holds those of other
/// folders too. `excluded` lists the types that stay out; audio and video join it when the user
/// doesn't want those packed.
ZippedJobs ZipSelectedJobs(const JobFolder& folder, std::string& excluded, FileReleaser& release);

struct UnzippedFiles {
  std::vector<std::filesystem::path> files;
  std::vector<std::string> in_folders;  ///< names of those that lists of jobs don't show
  bool is_complete = true;              ///< nothing failed or was cancelled
};

/// Asks before it writes over a file.
UnzippedFiles UnzipArchives(const std::vector<std::filesystem::path>& archives,
                            const std::filesystem::path& folder, int caption_id,
                            FileReleaser& release);

/// Unpacks the archives among restored files. A user's settings in them go on to the folder of
/// users, unless it has that user already.
void UnpackRestoredFiles(const std::vector<std::filesystem::path>& restored,
                         const std::filesystem::path& job_folder,
                         const std::filesystem::path& users_folder, FileReleaser& release);

/// The files with this extension, which is given in capitals.
std::vector<std::filesystem::path> OfType(std::vector<std::filesystem::path> files,
                                          std::string_view type);

}  // namespace quorvex
