#pragma once

#include <filesystem>
#include <vector>

#include "jobs/manager/job_scan.h"

namespace quorvex {

/// Notes, recordings and dictionaries that a job has in folders of their own. They go with the job
/// when it is selected as a whole; there are none otherwise.
std::vector<std::filesystem::path> FindFilesApart(const std::filesystem::path& folder,
                                                  const CJobInfo& job);

/// Gives the transcripts of a case the notes and recordings that earlier versions kept with those
/// of all jobs, so that they go with their job, whatever is done to it.
void BringFilesOfCase(const std::filesystem::path& folder);

/// Whether another job begins with this file of a selection.
bool BeginsJob(const std::vector<std::filesystem::path>& files, std::size_t index);
/// A selection with the files that its whole jobs have elsewhere, each behind its job.
std::vector<std::filesystem::path> AddFilesApart(const std::vector<std::filesystem::path>& files);

/// The folder for a file that is to be put into `folder`. If that is the folder of the jobs or of a
/// case, it is the one in which files of this type are looked for; any other folder stays.
std::filesystem::path FindPlaceAmongJobs(const std::filesystem::path& folder,
                                         const std::filesystem::path& name);

}  // namespace quorvex
