#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "jobs/manager/job_folder.h"

namespace quorvex {

// What the file manager says of jobs and files.

/// "50K", rounded down.
std::string FormatKilobytes(std::uint64_t bytes);
/// "_1, [wav] Wave Sound"
std::string DescribeJobFile(const JobFolder& folder, const CJobFileInfo& file);

/// The text of the box of information for a row. Reads the head of the row's transcript.
std::u16string DescribeJobRow(const JobFolder& folder, JobRow row);

/// Goes down from the current row to the next one whose information holds the text. False without a
/// match, and the current row stays.
bool SearchJobs(JobFolder& folder, std::u16string_view text);

/// The summary file of the jobs with selected files, or of all. Nothing when cancelled.
std::optional<std::string> SummarizeJobs(const JobFolder& folder);

}  // namespace quorvex
