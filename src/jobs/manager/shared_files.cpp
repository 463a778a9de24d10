#include "jobs/manager/shared_files.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

#include "audio/files/recording_names.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/name_list.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "jobs/backup/backup_places.h"
#include "jobs/backup/missing_files.h"
#include "jobs/manager/exhibits.h"
#include "jobs/manager/job_scan.h"
#include "string_ids/jobs.h"
#include "translation/blocks/quiet_reading.h"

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

/// The transcripts that stay, in whatever case.
std::vector<fs::path> ListStaying(const std::vector<fs::path>& files) {
  std::vector<fs::path> staying = ListJobs();
  std::erase_if(staying, [&](const fs::path& transcript) {
    return std::ranges::any_of(files,
                               [&](const fs::path& file) { return IsSameFile(file, transcript); });
  });
  return staying;
}

/// Jobs whose texts go.
struct GoingJobs {
  std::set<std::u16string> names;
  std::set<std::u16string> created;

  explicit GoingJobs(const std::vector<fs::path>& files) {
    for (const fs::path& file : files) {
      if (!JobFileName::Of(file).Is("QVX")) continue;
      names.insert(JobKey(JobFileName::Of(file).job));
      created.insert(ReadCreation(file).value_or(u""));
    }
  }
  bool Have(const fs::path& file) const {
    return names.contains(JobKey(JobFileName::Of(file).job));
  }
  /// Whether a transcript may need their notes or recordings: it is a part or a copy of the job, or
  /// names its sound.
  bool HavePart(const fs::path& transcript, TranscriptData& data) const {
    const std::u16string& own = data.info[DocInfoKey::kDateTime];
    const auto is_theirs = [&](const std::u16string& named) {
      return Have(StoredPath(WStringToStdString(named)));
    };
    return Have(transcript) || (!own.empty() && created.contains(own)) ||
           std::ranges::any_of(ListNamedRecordings(data.header), is_theirs);
  }
};

/// The recordings of a transcript that its job leaves, or that leaves it. It names their present
/// places from now on: without the text of their job, it would no longer find those that were
/// renamed or moved.
std::vector<fs::path> KeepRecordingsOf(const fs::path& transcript, TranscriptData data) {
  CEngDoc head;
  LoadHeaderSnapshot(head, std::move(data));
  head.SetPath(transcript);
  if (NamePresentPlaces(head)) {
    auto& transcripts = DocumentRegistry::Get().transcripts;
    auto open = transcripts.Open(transcript);
    if (open && NamePresentPlaces(*open)) open->Get<Saving>().Finish(false);
    if (open) transcripts.Close(open);
  }
  return ListRecordings(head);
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
  const std::vector<fs::path> listed = ListDictionaries(ListStaying(files));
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

void KeepNotesAndSound(std::vector<fs::path>& files) {
  const GoingJobs jobs(files);
  // Whoever deletes notes or a recording alone wants that.
  std::vector<fs::path> notes;
  std::set<fs::path> going;
  for (const fs::path& file : files) {
    const JobFileName name = JobFileName::Of(file);
    if (!jobs.Have(file) || !(name.Is("NOT") || name.Is("WAV"))) continue;
    going.insert(file);
    if (name.Is("NOT")) notes.push_back(file);
  }
  if (going.empty()) return;
  std::set<fs::path> needed;
  for (const fs::path& transcript : ListStaying(files)) {
    TranscriptData data;
    if (!ReadTranscriptHeader(transcript, data) || !jobs.HavePart(transcript, data)) continue;
    if (!PathExists(GetNotesOfJob(transcript))) {
      // A copy that has just come back doesn't name its sound before somebody opens it.
      BringFilesTo(transcript);
      (void)ReadTranscriptHeader(transcript, data = {});
    }
    std::ranges::copy_if(notes, std::inserter(needed, needed.end()), [&](const fs::path& file) {
      return HaveMissingStrokesOf(transcript, file);
    });
    for (const fs::path& recording : KeepRecordingsOf(transcript, std::move(data))) {
      for (int i = 0; i < kAudioChannels; ++i) needed.insert(ChannelFileName(recording, i));
    }
  }
  MissingFiles kept;
  std::erase_if(files, [&](const fs::path& file) {
    const bool stays = going.contains(file) && needed.contains(file);
    const bool is_sound = JobFileName::Of(file).Is("WAV");
    if (stays) kept.Add(file, is_sound ? str::kIsHeardInAnotherJob : str::kHasStrokesOfAnotherJob);
    return stays;
  });
  TellOf(kept);
}

std::vector<fs::path> FindFilesOfOthers(const std::vector<fs::path>& files) {
  std::vector<fs::path> found;
  for (const fs::path& file : files) {
    TranscriptData data;
    if (!JobFileName::Of(file).Is("QVX") || !ReadTranscriptHeader(file, data)) continue;
    std::vector<fs::path> used = ListExhibits(file);
    if (!ListNamedRecordings(data.header).empty()) {
      used.push_back(FindNotesOf(file));
      for (const fs::path& recording : KeepRecordingsOf(file, std::move(data))) {
        for (int i = 0; i < kAudioChannels; ++i) used.push_back(ChannelFileName(recording, i));
      }
    }
    for (fs::path& each : used) {
      const bool is_anothers =
          JobKey(JobFileName::Of(each).job) != JobKey(JobFileName::Of(file).job);
      const bool is_known = std::ranges::count(files, each) + std::ranges::count(found, each) > 0;
      if (is_anothers && !is_known && IsRegularFile(each)) found.push_back(std::move(each));
    }
  }
  return found;
}

std::vector<fs::path> AskForFilesOfOthers(const std::vector<fs::path>& files, Buttons buttons,
                                          std::string_view excluded) {
  std::vector<fs::path> found = FindFilesOfOthers(files);
  std::erase_if(found, [excluded](const fs::path& file) {
    return IsListedType(excluded, JobFileName::Of(file).extension);
  });
  std::vector<std::string> names;
  for (const fs::path& file : found) names.push_back(PathText(file.filename()));
  const bool go_along = !found.empty() && ShowAlert(str::kTakeFilesOfOthers, buttons,
                                                    ListNames(names)) == Answer::kYes;
  return go_along ? found : std::vector<fs::path>();
}

}  // namespace quorvex
