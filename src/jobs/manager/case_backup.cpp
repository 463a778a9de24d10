#include "jobs/manager/case_backup.h"

#include <vector>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/name_list.h"
#include "document/files/job_files.h"
#include "jobs/backup/backup.h"
#include "jobs/backup/restore_targets.h"
#include "jobs/files/file_steps.h"
#include "jobs/manager/archives.h"
#include "string_ids/backup.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

ZippedJobs ZipAllJobs(const fs::path& folder, std::string& excluded, FileReleaser& release) {
  JobFolder jobs;
  jobs.ScanJobs(folder);
  jobs.SetCurrent({0});
  jobs.ToggleUpTo(static_cast<int>(jobs.jobs().size()) - 1);
  return ZipSelectedJobs(jobs, excluded, release);
}

}  // namespace

fs::path MakeFolderInBackup(const fs::path& backup, const fs::path& jobs) {
  fs::path folder = backup / GetCaseOf(jobs);
  ShowExceptionMessage("", MakeDirectory(folder));
  return folder;
}

void OfferBackupOfCases(const fs::path& backup, std::string& excluded, FileReleaser& release) {
  std::vector<fs::path> folders = ListFoldersOfCases();
  std::erase_if(folders, [&](const fs::path& folder) { return IsSameFile(folder, backup); });
  std::vector<std::string> names;
  for (const fs::path& folder : folders) names.push_back(PathText(GetCaseOf(folder)));
  if (names.empty() ||
      ShowAlert(str::kBackUpCases, Buttons::kYesNo, ListNames(names)) != Answer::kYes) {
    return;
  }
  MissingFiles missing;
  bool is_cancelled = false;
  for (const fs::path& folder : folders) {
    if (is_cancelled) {
      missing.Add(GetCaseOf(folder));
      continue;
    }
    const ZippedJobs zipped = ZipAllJobs(folder, excluded, release);
    is_cancelled = zipped.is_cancelled;
    missing.Add(zipped.missing, GetCaseOf(folder));
    missing.Add(CopyToBackup(zipped.archives, MakeFolderInBackup(backup, folder)),
                GetCaseOf(folder));
  }
  TellOfBackup(missing, backup);
}

std::vector<fs::path> ListArchivesOfCases(const fs::path& backup) {
  const fs::path jobs = GetUserSet().ResolveFolder("JOB");
  std::vector<fs::path> archives;
  for (const fs::path& folder : ListFoldersWith("zip", backup)) {
    const fs::path of_case = folder.lexically_relative(backup);
    if (IsSameFile(folder, jobs / of_case)) continue;
    for (const fs::path& archive : ListFinishedFiles(folder)) {
      const fs::path own = FindCaseOfArchive(archive, jobs);
      if (JobKey(PathText(own)) == JobKey(PathText(of_case))) archives.push_back(archive);
    }
  }
  return archives;
}

void OfferRestoreOfCases(const fs::path& backup, FileReleaser& release) {
  const std::vector<fs::path> archives = ListArchivesOfCases(backup);
  std::vector<std::string> names;
  for (const fs::path& archive : archives) {
    const std::string name = PathText(archive.parent_path().lexically_relative(backup));
    if (names.empty() || names.back() != name) names.push_back(name);
  }
  if (!names.empty() &&
      ShowAlert(str::kRestoreCases, Buttons::kYesNo, ListNames(names)) == Answer::kYes) {
    CUserSet& user = GetUserSet();
    UnpackRestoredFiles(archives, user.ResolveFolder("JOB"), user.ResolveFolder("USER"), release);
  }
}

}  // namespace quorvex
