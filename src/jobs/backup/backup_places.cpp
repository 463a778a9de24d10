#include "jobs/backup/backup_places.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "jobs/files/file_steps.h"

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

std::vector<fs::path> GetWordListPaths(CUserSet& user) {
  const std::string& name = user.settings.general.spell_user;
  if (name.empty()) return {};
  const fs::path personal = user.ResolveFolder("SPELL", name);
  return {personal, fs::path(personal).replace_extension(".esd")};
}

bool IsPresentUsersFile(const fs::path& file) { return IsSameFile(file, GetUserSet().user_file()); }

std::string_view GetWorkFolder(const fs::path& file) {
  const std::string type = ToUpperCase(GetFileExtension(PathText(file)));
  return type == "NOT" ? "NOT" : type == "WAV" ? "WAVREC" : "JOB";
}

std::vector<fs::path> ListMainDictionaryFiles() {
  std::vector<fs::path> files = GetWordListPaths(GetUserSet());
  // The list of struck words has no file before a speller has been open.
  if (!files.empty() && !PathExists(files.back())) files.pop_back();
  const fs::path dictionary = GetMainDictionaryPath(GetUserSet());
  if (!dictionary.empty()) files.insert(files.begin(), dictionary);
  return files;
}

std::vector<fs::path> ListUserSettingsFiles() {
  std::vector<fs::path> files = FindFiles(GetUserSet().ResolveFolder("USER"), "*.ini");
  // The present user may have been loaded from anywhere.
  const fs::path& own = GetUserSet().user_file();
  if (IsRegularFile(own) && std::ranges::none_of(files, IsPresentUsersFile)) files.push_back(own);
  return files;
}

std::vector<fs::path> ListWorkFiles() {
  CUserSet& user = GetUserSet();
  const fs::path dictionary = GetMainDictionaryPath(user);
  const fs::path jobs = user.ResolveFolder("JOB");
  std::vector<fs::path> files = ListFinishedFiles(jobs);
  for (const char* pattern : {"*.not", "*.wav"}) {
    const fs::path apart = user.ResolveFolder(GetWorkFolder(pattern));
    if (!IsSameFile(apart, jobs))
      std::ranges::copy(FindFiles(apart, pattern), back_inserter(files));
  }
  std::erase_if(files, [&dictionary](const fs::path& file) {
    return file.filename() == dictionary.filename() || file.extension() == ".MOD";
  });
  return files;
}

std::vector<fs::path> ListFinishedFiles(const fs::path& folder) {
  std::vector<fs::path> files = FindFiles(folder, "*.*");
  std::erase_if(files, [](const fs::path& file) { return file.filename().native()[0] == '.'; });
  return files;
}

}  // namespace quorvex
