#include "jobs/backup/backup_places.h"

#include <algorithm>
#include <set>

#include "audio/speech/sp_engine.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "document/files/job_files.h"
#include "document/job/user_dictionaries.h"
#include "jobs/backup/restore_targets.h"

namespace quorvex {

namespace fs = std::filesystem;

fs::path GetBackupFolder(BackupPlace place) {
  constexpr std::string_view kFolders[] = {"FLOPPY", "BACKUP", "AUX", "/"};
  return GetUserSet().ResolveFolder(kFolders[static_cast<int>(place)]);
}

BackupPlace GetUsualPlace() {
  const bool has_drive =
      !IsSameFile(GetBackupFolder(BackupPlace::kFloppy), GetUserSet().ResolveFolder("WRITER"));
  return has_drive ? BackupPlace::kFloppy : BackupPlace::kBrowse;
}

fs::path GetMainDictionaryPath(CUserSet& user) {
  const std::string& name = user.settings.general.main_dictionary;
  return name.empty() ? fs::path() : user.ResolveFolder("DIXMAIN", name);
}

bool IsMainDictionary(const fs::path& file) {
  return IsSameFile(file, GetMainDictionaryPath(GetUserSet()));
}

std::vector<fs::path> GetWordListPaths(CUserSet& user) {
  const fs::path spoken = GetVocabularyFile(user);
  const std::string& name = user.settings.general.user_speller;
  if (name.empty()) return {spoken};
  const fs::path personal = user.ResolveFolder("SPELL", name);
  return {personal, fs::path(personal).replace_extension(".esd"), spoken};
}

bool IsPresentUsersFile(const fs::path& file) { return IsSameFile(file, GetUserSet().user_file()); }

std::string_view GetWorkFolder(const fs::path& file) {
  const std::string type = '.' + ToLowerCase(GetFileExtension(PathText(file)));
  const auto* const apart = std::ranges::find(kFoldersApart, type, &FolderApart::type);
  return apart == std::end(kFoldersApart) ? "JOB" : apart->name;
}

std::vector<fs::path> ListMainDictionaryFiles(const std::vector<fs::path>& users) {
  std::vector<fs::path> files;
  const auto add_files_of = [&files](CUserSet& user) {
    std::vector<fs::path> own = GetWordListPaths(user);
    // The lists of struck and of spoken words have no file before they are needed.
    std::erase_if(
        own, [](const fs::path& file) { return file.extension() != ".esp" && !PathExists(file); });
    const fs::path dictionary = GetMainDictionaryPath(user);
    if (!dictionary.empty()) own.insert(own.begin(), dictionary);
    files.insert(files.end(), own.begin(), own.end());
  };
  add_files_of(GetUserSet());
  for (const fs::path& file : users) {
    const auto user = IsPresentUsersFile(file) ? nullptr : ReadUser(file);
    if (user) add_files_of(*user);
  }
  return files;
}

std::vector<fs::path> GetListedDictionaryPaths(CUserSet& user) {
  std::vector<fs::path> files;
  std::string_view folder = "DIXJOB";
  for (const JobDictionaryRef& listed : GetUserDictionaries(user)) {
    const std::string name = listed.name + ".dix";
    const fs::path file = StoredPath(name);
    if (!listed.name.empty()) {
      files.push_back(file.is_absolute() ? file : user.ResolveFolder(folder, name));
    }
    folder = "DIX";
  }
  return files;
}

bool IsDictionaryOfAllJobs(const fs::path& file) {
  return IsMainDictionary(file) ||
         std::ranges::any_of(GetListedDictionaryPaths(GetUserSet()),
                             [&file](const fs::path& listed) { return IsSameFile(file, listed); });
}

std::vector<fs::path> ListListedDictionaries(const std::vector<fs::path>& users) {
  std::vector<fs::path> files;
  for (const fs::path& file : users) {
    const auto other = IsPresentUsersFile(file) ? nullptr : ReadUser(file);
    if (!other && !IsPresentUsersFile(file)) continue;
    std::ranges::copy_if(GetListedDictionaryPaths(other ? *other : GetUserSet()),
                         std::back_inserter(files), IsRegularFile);
  }
  return files;
}

std::vector<fs::path> ListUserSettingsFiles() {
  std::vector<fs::path> files = GetUserSet().ListUserFiles();
  // The present user may have been loaded from anywhere.
  const fs::path& own = GetUserSet().user_file();
  if (IsRegularFile(own) && std::ranges::none_of(files, IsPresentUsersFile)) files.push_back(own);
  return files;
}

std::vector<fs::path> ListWorkFiles() {
  CUserSet& user = GetUserSet();
  const fs::path jobs = user.ResolveFolder("JOB");
  std::vector<fs::path> files = ListFinishedFiles(jobs);
  for (const auto& [type, name] : kFoldersApart) {
    const fs::path apart = user.ResolveFolder(name);
    if (IsSameFile(apart, jobs)) continue;
    std::ranges::copy(FindFiles(apart, '*' + std::string(type)), back_inserter(files));
  }
  std::erase_if(files, [](const fs::path& file) {
    return IsMainDictionary(file) || file.extension() == ".MOD";
  });
  return files;
}

std::vector<fs::path> ListFinishedFiles(const fs::path& folder) {
  std::vector<fs::path> files = FindFiles(folder, "*.*");
  std::erase_if(files, [](const fs::path& file) { return file.filename().native()[0] == '.'; });
  return files;
}

}  // namespace quorvex
