#include "jobs/manager/shared_files.h"

#include <algorithm>
#include <set>
#include <utility>

#include "core/files/paths.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "jobs/backup/backup_places.h"
#include "jobs/backup/missing_files.h"
#include "jobs/manager/job_scan.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Why a file is more than one job's, as a string id; 0 for a file that may be any job's.
/// `of_users` are the dictionaries and word lists of all users.
int DescribeUsersFile(const fs::path& file, CUserSet& user, const std::vector<fs::path>& of_users) {
  const auto is = [&file](const fs::path& other) { return IsSameFile(file, other); };
  if (IsMainDictionary(file)) return str::kIsMainDictionary;
  if (IsPresentUsersFile(file)) return str::kIsUsersSettings;
  if (std::ranges::any_of(GetWordListPaths(user), is) ||
      is(user.ResolveFolder("JOB", "TempDic.esp"))) {
    return str::kIsWordList;
  }
  for (const char* name : {"KEYMODE.DIX", "REJECT.DIX", "REMIND.DIX"}) {
    if (is(user.ResolveFolder("DIX", name))) return str::kIsDictionaryOfAllJobs;
  }
  return std::ranges::any_of(of_users, is) ? str::kIsAnotherUsers : 0;
}

/// The files of the dictionaries that these transcripts list.
std::vector<fs::path> ListDictionaries(const std::vector<fs::path>& transcripts) {
  std::vector<fs::path> files;
  for (const fs::path& transcript : transcripts) {
    TranscriptData data;
    if (!ReadTranscriptHeader(transcript, data)) continue;
    int index = 0;
    for (const JobDictionaryRef& listed : data.header.dictionaries) {
      fs::path file = FindDictionaryFile(transcript, index++, listed.name);
      if (!file.empty()) files.push_back(std::move(file));
    }
  }
  return files;
}

void TellOf(const MissingFiles& kept) {
  if (!kept.empty()) kept.Tell(str::kSharedFilesStay);
}

}  // namespace

void KeepUsersFiles(std::vector<fs::path>& files) {
  const std::vector<fs::path> of_users = ListMainDictionaryFiles(ListUserSettingsFiles());
  MissingFiles kept;
  std::erase_if(files, [&](const fs::path& file) {
    const int what = DescribeUsersFile(file, GetUserSet(), of_users);
    if (what != 0) kept.Add(file, what);
    return what != 0;
  });
  TellOf(kept);
}

void KeepListedDictionaries(std::vector<fs::path>& files) {
  const auto is_dictionary = [](const fs::path& file) { return JobFileName::Of(file).Is("DIX"); };
  if (std::ranges::none_of(files, is_dictionary)) return;
  std::vector<fs::path> staying = FindFiles(GetUserSet().ResolveFolder("JOB"), "*.qvx");
  std::erase_if(staying, [&](const fs::path& transcript) {
    return std::ranges::any_of(files,
                               [&](const fs::path& file) { return IsSameFile(file, transcript); });
  });
  const std::vector<fs::path> listed = ListDictionaries(staying);
  std::set<std::u16string> names;
  for (const DictionaryChoice& of_new_jobs : GetUserSet().settings.edit.dictionaries) {
    names.insert(JobKey(PathText(StoredPath(of_new_jobs.name).stem())));
  }
  MissingFiles kept;
  std::erase_if(files, [&](const fs::path& file) {
    const auto is = [&file](const fs::path& other) { return IsSameFile(file, other); };
    const bool stays =
        is_dictionary(file) &&
        (names.contains(JobKey(JobFileName::Of(file).title())) || std::ranges::any_of(listed, is));
    if (stays) kept.Add(file, str::kIsListedByAnotherJob);
    return stays;
  });
  TellOf(kept);
}

}  // namespace quorvex
