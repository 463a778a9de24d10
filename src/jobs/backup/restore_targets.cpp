#include "jobs/backup/restore_targets.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/zip_archive.h"
#include "core/text/chars.h"
#include "document/files/job_files.h"
#include "jobs/backup/backup_places.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::string KeyOf(const fs::path& file) { return ToUpperCase(PathText(file.filename())); }

fs::path FindFolderOfArchive(const fs::path& archive, const fs::path& jobs) {
  const fs::path of_case = FindCaseOfArchive(archive, jobs);
  return !of_case.empty() && MakeDirectory(jobs / of_case) ? jobs / of_case : jobs;
}

bool IsPresentUser(const fs::path& source) {
  return KeyOf(source) == KeyOf(GetUserSet().user_file());
}

}  // namespace

fs::path FindCaseOfArchive(const fs::path& archive, const fs::path& jobs) {
  ZipReader reader;
  if (!HasExtension(archive, "zip") || !reader.Open(archive)) return {};
  std::set<fs::path> folders;
  for (const ZipItem& item : reader.items()) {
    folders.insert(ZipReader::GetTarget(item, jobs).parent_path());
  }
  if (folders.size() != 1 || folders.begin()->empty()) return {};
  const fs::path of_case = folders.begin()->lexically_relative(jobs);
  return of_case == "." ? fs::path() : of_case;
}

std::unique_ptr<CUserSet> ReadUser(const fs::path& file) {
  CUserSet& present = GetUserSet();
  auto user =
      std::make_unique<CUserSet>(SystemPlaces{.program = present.program_folder(),
                                              .documents = present.documents_folder(),
                                              .desktop = SystemPlaces::OfThisSystem().desktop});
  user->installation = present.installation;
  return user->LoadUser(file) ? std::move(user) : nullptr;
}

bool IsUserSettingsFile(const fs::path& file) { return HasExtension(file, "ini"); }

bool HoldsUserSettings(const fs::path& file) { return ReadUser(file) != nullptr; }

fs::path FindSettingsTarget(const fs::path& source) {
  CUserSet& user = GetUserSet();
  return IsPresentUser(source) ? user.user_file()
                               : user.ResolveFolder("USER", PathText(source.filename()));
}

RestoreTargets::RestoreTargets(const std::vector<fs::path>& sources)
    : folders_{{"JOB", GetUserSet().ResolveFolder("JOB")}} {
  NoteFilesOf(GetUserSet());
  NoteFoldersOf(GetUserSet());
  for (const fs::path& source : sources) {
    const auto user = IsUserSettingsFile(source) ? ReadUser(source) : nullptr;
    if (!user) continue;
    NoteFilesOf(*user);
    if (IsPresentUser(source)) NoteFoldersOf(*user);
  }
}

void RestoreTargets::NoteFoldersOf(CUserSet& user) {
  const auto note = [&](std::string_view name) {
    const fs::path folder = user.ResolveFolder(name);
    folders_[name] = IsFolder(folder) ? folder : folders_["JOB"];
  };
  note("JOB");
  for (const FolderApart& apart : kFoldersApart) note(apart.name);
}

void RestoreTargets::NoteFilesOf(CUserSet& user) {
  std::vector<fs::path> files = GetListedDictionaryPaths(user);
  std::ranges::copy(GetWordListPaths(user), std::back_inserter(files));
  files.push_back(GetMainDictionaryPath(user));
  for (const fs::path& file : files) {
    own_files_[KeyOf(file)] = IsFolder(file.parent_path()) ? file : fs::path();
  }
}

fs::path RestoreTargets::Find(const fs::path& source) const {
  if (IsUserSettingsFile(source)) return FindSettingsTarget(source);
  const std::string name = PathText(source.filename());
  const auto own = own_files_.find(KeyOf(source));
  if (own == own_files_.end()) {
    const fs::path& folder = folders_.at(GetWorkFolder(source));
    return StoredPath(name, FindFolderOfArchive(source, folder));
  }
  return own->second.empty() ? StoredPath(name, job_folder()) : own->second;
}

}  // namespace quorvex
