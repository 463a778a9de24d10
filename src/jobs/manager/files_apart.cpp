#include "jobs/manager/files_apart.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "document/files/case_files.h"
#include "document/files/job_files.h"
#include "jobs/backup/backup_places.h"
#include "translation/blocks/quiet_reading.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// Whether all of the job is selected. Its archives don't count: whoever deletes what he has just
/// packed keeps the archive.
bool IsWholeJobSelected(const CJobInfo& job) {
  const auto is_archive = [](const CJobFileInfo& file) { return file.name.Is("ZIP"); };
  return !std::ranges::all_of(job.files, is_archive) &&
         std::ranges::all_of(job.files, [&](const CJobFileInfo& file) {
           return file.selected || is_archive(file);
         });
}

}  // namespace

bool BeginsJob(const std::vector<fs::path>& files, std::size_t index) {
  const auto key = [&](std::size_t i) { return JobKey(JobFileName::Of(files[i]).job); };
  return index == 0 || key(index) != key(index - 1);
}

std::vector<fs::path> FindFilesApart(const fs::path& folder, const CJobInfo& job) {
  if (!IsWholeJobSelected(job)) return {};
  // A job of several days has a transcript for each.
  std::set<fs::path> transcripts{folder / NameFromText(job.name + ".qvx")};
  for (const CJobFileInfo& file : job.files) {
    if (file.name.Is("QVX")) transcripts.insert(folder / file.file_name);
  }
  std::set<fs::path> apart;
  for (const fs::path& transcript : transcripts) {
    for (const fs::path& file : FindDistantFiles(transcript)) apart.insert(file);
  }
  return {apart.begin(), apart.end()};
}

void BringFilesOfCase(const fs::path& folder) {
  if (GetCaseOf(folder).empty()) return;
  for (const fs::path& transcript : FindFiles(folder, "*.qvx")) {
    if (MayHaveFilesAmongJobs(transcript)) BringFilesTo(transcript);
  }
}

std::vector<fs::path> AddFilesApart(const std::vector<fs::path>& files) {
  if (files.empty()) return {};
  const fs::path folder = files.front().parent_path();
  FileTypeTable types;
  std::map<std::u16string, std::vector<fs::path>> apart;
  for (CJobInfo& job : ReadJobs(folder, types)) {
    for (CJobFileInfo& file : job.files) {
      file.selected = std::ranges::count(files, folder / file.file_name) != 0;
    }
    apart[job.key] = FindFilesApart(folder, job);
  }
  std::vector<fs::path> all;
  for (std::size_t i = 0; i < files.size(); ++i) {
    all.push_back(files[i]);
    if (i + 1 < files.size() && !BeginsJob(files, i + 1)) continue;
    std::ranges::copy(apart[JobKey(JobFileName::Of(files[i]).job)], std::back_inserter(all));
  }
  return all;
}

fs::path FindPlaceAmongJobs(const fs::path& folder, const fs::path& name) {
  CUserSet& user = GetUserSet();
  const bool is_main = JobKey(PathText(name)) == JobKey(user.settings.general.main_dictionary);
  const std::string_view type = GetWorkFolder(name);
  if (!is_main && IsSameFile(folder, user.ResolveFolder("JOB"))) return user.ResolveFolder(type);
  const bool is_of_case = !is_main && type != "JOB" && !GetCaseOf(folder).empty();
  // What lies beside a text comes first.
  return is_of_case && !PathExists(folder / name) ? GetFolderFor(folder / name, type) : folder;
}

}  // namespace quorvex
