#include "jobs/backup/restore.h"

#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "jobs/backup/disk_set.h"
#include "jobs/backup/kept_settings.h"
#include "jobs/backup/missing_files.h"
#include "jobs/backup/restore_targets.h"
#include "jobs/backup/restored_users.h"
#include "jobs/files/earlier_part.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/giving_way.h"
#include "jobs/files/returned_dictionary.h"
#include "spelling/speller.h"
#include "string_ids/backup.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Why a file can't be restored, as a string id; 0 when nothing speaks against it.
int FindObjection(const FileTransfer& file, bool is_disk_set) {
  if (IsSameFile(file.source, file.target)) return str::kFileIsItsOwnCopy;
  if (!IsRegularFile(file.source)) return is_disk_set ? 0 : str::kFileIsNotThere;
  // Nobody is asked about settings, so good ones must not give way to rubbish.
  const bool replaces_settings = IsUserSettingsFile(file.source) && PathExists(file.target);
  return replaces_settings && !HoldsUserSettings(file.source) ? str::kFileIsNoSettings : 0;
}

fs::path FindSource(const BackupSource& source, const std::string& name) {
  const fs::path file = StoredPath(name, source.folder);
  return IsUserSettingsFile(file) ? FindKeptSettings(file, FindSettingsTarget(file)) : file;
}

/// Asks everything before the first byte is copied: there may be disks to change afterwards.
std::vector<FileTransfer> PlanRestore(const std::vector<fs::path>& sources,
                                      const RestoreTargets& targets, bool is_disk_set,
                                      FileReleaser& releaser, MissingFiles& missing) {
  std::vector<FileTransfer> plan;
  bool is_stopped = false;
  for (const fs::path& from : sources) {
    const FileTransfer file{from, targets.Find(from)};
    if (const int objection = FindObjection(file, is_disk_set); objection || is_stopped) {
      missing.Add(from, objection);
      continue;
    }
    // A piece on a disk isn't the whole file.
    if (!is_disk_set && IsEarlierPart(from, file.target)) continue;
    const fs::path transcript = StoredPath(PathText(from.stem()) + ".qvx", targets.job_folder());
    if (!is_disk_set && !IsMainDictionary(file.target) &&
        JoinReturnedDictionary(from, file.target, transcript)) {
      continue;
    }
    const Overwriting way =
        PrepareTarget(file.target, FileVersion::Of(from),
                      {.ask_before_overwriting = !IsUserSettingsFile(from)}, from);
    is_stopped = way == Overwriting::kStop;
    if (is_stopped) missing.Add(from);
    // Whoever presses Return at each question learns what hasn't come.
    if (way == Overwriting::kSkip && GetFileSize(from) != GetFileSize(file.target)) {
      missing.Add(from, str::kFileWasKept);
    }
    if (way == Overwriting::kGoOn) plan.push_back(file);
  }
  if (is_stopped) {
    for (const FileTransfer& file : plan) missing.Add(file.source);
    return {};
  }
  // Dictionaries last: strokes that come under a question need them.
  std::ranges::stable_partition(
      plan, [](const FileTransfer& file) { return !HasExtension(file.target, "dix"); });
  std::erase_if(plan, [&](const FileTransfer& file) {
    const bool is_free = releaser.ReleaseOpenFile(file.target, FileUse::kReplace);
    if (!is_free) missing.Add(file.source, str::kFileStaysInUse);
    return !is_free;
  });
  return plan;
}

/// The users whose present settings are newer than those that come. Nobody is asked about them.
std::vector<std::string> ListNewerSettings(const std::vector<FileTransfer>& plan) {
  std::vector<std::string> names;
  for (const auto& [source, target] : plan) {
    if (IsUserSettingsFile(source) && !HaveSameContent(source, target) &&
        FileVersion::Of(target).written > FileVersion::Of(source).written) {
      names.push_back(PathText(target.stem()));
    }
  }
  return names;
}

FileReport CarryOut(const BackupSource& source, const std::vector<FileTransfer>& plan) {
  if (source.is_disk_set) return DiskSetReader(source.folder, source.names).Read(plan);
  return TransferFiles(plan, {.ask_before_overwriting = false, .caption_id = cmd::kRestore});
}

}  // namespace

bool MayRestoreFrom(const fs::path& folder) {
  const std::vector<int> markers = FindMarkers(folder);
  return markers.empty() || markers.front() == 1 ||
         ShowAlert(str::kDiskIsALaterOne, Buttons::kYesNoSafe, IntToString(markers.front())) ==
             Answer::kYes;
}

BackupSource ReadBackupSource(const fs::path& folder) {
  if (std::vector<std::string> listed = ReadDiskList(folder);
      !listed.empty() && FindMarkers(folder).size() == 1) {
    return {folder, std::move(listed), true};
  }
  BackupSource source{folder};
  for (const fs::path& file : ListFinishedFiles(folder)) {
    if (!IsMarker(file)) source.names.push_back(PathText(file.filename()));
  }
  return source;
}

// The present settings are not saved first: that writes a copy into the folder BACKUP, over the
// very file that may be wanted.
std::vector<fs::path> RestoreFiles(const BackupSource& source,
                                   const std::vector<std::string>& names, FileReleaser& releaser) {
  SaveSpellDictionaries();
  const bool is_new_user = IsAsItBegan(GetMainDictionaryPath(GetUserSet()));
  std::vector<fs::path> sources;
  for (const std::string& name : names) sources.push_back(FindSource(source, name));
  const RestoreTargets targets(sources);
  RemoveAbandonedCopies(targets.job_folder());
  MissingFiles missing;
  const std::vector<FileTransfer> plan =
      PlanRestore(sources, targets, source.is_disk_set, releaser, missing);
  const std::vector<std::string> newer_settings = ListNewerSettings(plan);
  const FileReport report = CarryOut(source, plan);
  releaser.OpenAgain();
  std::vector<fs::path> restored;
  for (std::size_t i = 0; i < plan.size(); ++i) {
    if (report.outcomes[i] == FileOutcome::kDone) {
      restored.push_back(plan[i].target);
    } else {
      missing.Add(plan[i].source);
    }
  }
  TakeUpRestoredUsers(restored, targets.job_folder(), releaser);
  GetSpeller().ReloadSession();
  missing.Tell(str::kNotRestored);
  if (std::ranges::none_of(restored, IsUserSettingsFile)) return restored;
  if (!newer_settings.empty() && !is_new_user) {
    ShowAlert(str::kNewerSettingsReplaced, Buttons::kOk, JoinStrings(newer_settings, '\n'));
  }
  ShowAlert(str::kPasswordsNotRestored);
  return restored;
}

}  // namespace quorvex
