#include "jobs/backup/kept_settings.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "jobs/backup/backup_places.h"
#include "jobs/backup/restore_targets.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

fs::path GetKeptPath(const fs::path& copy) {
  return copy.parent_path() / "Kept settings" / copy.filename();
}

bool IsBackupFolder(const fs::path& folder) {
  return IsSameFile(folder, GetBackupFolder(BackupPlace::kBackupFolder));
}

}  // namespace

bool HaveSameContent(const fs::path& one, const fs::path& other) {
  std::string first;
  std::string second;
  return ReadWholeFile(one, first) && ReadWholeFile(other, second) && first == second;
}

bool HasOwnCopyIn(const fs::path& file, const fs::path& folder) {
  const fs::path copy = folder / file.filename();
  return IsPresentUsersFile(file) && IsBackupFolder(folder) && !IsSameFile(file, copy) &&
         HaveSameContent(file, copy);
}

Result KeepSettings(const fs::path& copy) {
  if (!IsUserSettingsFile(copy) || !IsBackupFolder(copy.parent_path())) return Result::Ok();
  const fs::path kept = GetKeptPath(copy);
  if (Result made = MakeDirectory(kept.parent_path()); !made) return made;
  return CopyFileWhole(copy, kept);
}

fs::path FindKeptSettings(const fs::path& copy, const fs::path& target) {
  const fs::path kept = GetKeptPath(copy);
  return IsRegularFile(kept) && HaveSameContent(copy, target) ? kept : copy;
}

}  // namespace quorvex
