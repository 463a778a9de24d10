#include "jobs/backup/backup.h"

#include <set>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "dictionary/dix_copying.h"
#include "document/document_registry.h"
#include "document/files/saving_for_copy.h"
#include "jobs/backup/disk_set.h"
#include "jobs/backup/kept_settings.h"
#include "jobs/files/file_steps.h"
#include "spelling/speller.h"
#include "string_ids/backup.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Writes what the program knows and the file doesn't hold yet. The user is told when that fails,
/// and the file is copied all the same: it is what there is.
void BringUpToDate(const fs::path& file) {
  if (ToUpperCase(GetFileExtension(PathText(file))) == "DIX") {
    SaveForCopy(file, DocumentRegistry::Get().dictionaries);
  } else if (IsPresentUsersFile(file)) {
    ShowExceptionMessage("", GetUserSet().Save());
  } else {
    SaveTranscriptForCopy(file);
  }
}

void KeepOrMiss(const fs::path& file, const fs::path& destination, MissingFiles& missing) {
  const Result kept = KeepSettings(destination / file.filename());
  ShowExceptionMessage("", kept);
  if (!kept) missing.Add(file);
}

/// The files that can be copied, each once. The others are noted as missing.
std::vector<fs::path> SortOut(const std::vector<fs::path>& files, const fs::path& destination,
                              bool is_disk_set, MissingFiles& missing) {
  const std::string main_name =
      ToUpperCase(PathText(GetMainDictionaryPath(GetUserSet()).filename()));
  std::set<fs::path> seen;
  std::set<std::string> names;
  std::vector<fs::path> copied;
  for (const fs::path& file : files) {
    if (!seen.insert(file).second) continue;
    const std::string name = PathText(file.filename());
    const std::string key = ToUpperCase(name);
    if (HasOwnCopyIn(file, destination)) {
      KeepOrMiss(file, destination, missing);
    } else if (!IsRegularFile(file)) {
      missing.Add(file, str::kFileIsNotThere);
    } else if (IsSameFile(file, StoredPath(name, destination))) {
      missing.Add(file, str::kFileIsItsOwnCopy);
    } else if (key == main_name && !IsMainDictionary(file)) {
      // A restore would put it into the main dictionary's place.
      missing.Add(file, str::kMainDictionaryHasName);
    } else if (!names.insert(key).second || (is_disk_set && IsMarker(file))) {
      missing.Add(file, str::kFileNameIsTaken);
    } else {
      copied.push_back(file);
    }
  }
  return copied;
}

}  // namespace

MissingFiles CopyToBackup(const std::vector<fs::path>& files, const fs::path& destination,
                          const FreeSpace& free_space) {
  MissingFiles missing;
  BringUpToDate(GetMainDictionaryPath(GetUserSet()));
  SaveSpellDictionaries();
  for (const fs::path& file : files) BringUpToDate(file);

  const bool is_disk_set = destination == GetBackupFolder(BackupPlace::kFloppy);
  RemoveAbandonedCopies(destination);
  const std::vector<fs::path> copied = SortOut(files, destination, is_disk_set, missing);
  FileReport report;
  if (!copied.empty()) {
    report = is_disk_set ? DiskSetWriter(copied, destination, free_space).Write()
                         : TransferFiles(IntoFolder(copied, destination),
                                         {.renews_backup = true, .caption_id = cmd::kBackup});
  }
  for (std::size_t i = 0; i < copied.size(); ++i) {
    const FileOutcome outcome = report.outcomes[i];
    if (outcome == FileOutcome::kDone) {
      KeepOrMiss(copied[i], destination, missing);
    } else if (outcome != FileOutcome::kSkipped) {
      missing.Add(copied[i]);
    }
  }
  return missing;
}

void TellOfBackup(const MissingFiles& missing, const fs::path& destination) {
  const bool is_one_disk = IsOnSameDisk(destination, GetUserSet().ResolveFolder("JOB"));
  missing.Tell(str::kNotBackedUp,
               is_one_disk ? str::kBackupIsOnSameDisk : str::kFileOperationComplete);
}

bool BackupFiles(const std::vector<fs::path>& files, const fs::path& destination,
                 const FreeSpace& free_space, MissingFiles missing) {
  missing.Add(CopyToBackup(files, destination, free_space));
  TellOfBackup(missing, destination);
  return missing.empty();
}

}  // namespace quorvex
