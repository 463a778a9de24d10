#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/backup/missing_files.h"
#include "jobs/files/file_use.h"
#include "jobs/manager/job_folder.h"

namespace quorvex {

struct ZippedJobs {
  /// The archives that were written. Where only archives were selected of a job, these themselves.
  std::vector<std::filesystem::path> archives;
  MissingFiles missing;     ///< selected, and in none of them
  bool has_failed = false;  ///< for some job, which the user has been told
  bool is_cancelled = false;
};

/// Packs the selected files of each job into one archive beside them. When a whole job is selected,
/// its files in other folders go in, too. `excluded` lists the types that stay out; audio and video
/// join it when the user doesn't want those packed. So do the files of other jobs that transcripts
/// need (`FindFilesOfOthers`), if they are among `of_others`.
ZippedJobs ZipSelectedJobs(const JobFolder& folder, std::string& excluded, FileReleaser& release,
                           const std::vector<std::filesystem::path>& of_others = {});
/// Asks for these first.
ZippedJobs ZipWithFilesOfOthers(const JobFolder& folder, std::string& excluded,
                                FileReleaser& release);

struct UnzippedFiles {
  std::vector<std::filesystem::path> files;
  /// The names of files in folders, which lists of jobs don't show.
  std::vector<std::string> in_folders;
  bool is_complete = true;  ///< nothing failed or was cancelled
};

/// Unpacks archives into the folder, and asks before it writes over a file.
UnzippedFiles UnzipArchives(const std::vector<std::filesystem::path>& archives,
                            const std::filesystem::path& folder, int caption_id,
                            FileReleaser& release);

/// Unpacks the jobs among restored files. What a user has from elsewhere stays packed, and so does
/// an earlier state of a job that has come back beside it. A user's settings in them go on to the
/// folder of users, unless it has that user already.
void UnpackRestoredFiles(const std::vector<std::filesystem::path>& restored,
                         const std::filesystem::path& job_folder,
                         const std::filesystem::path& users_folder, FileReleaser& release);

/// The files with this extension, which is given in capitals.
std::vector<std::filesystem::path> OfType(std::vector<std::filesystem::path> files,
                                          std::string_view type);

}  // namespace quorvex
