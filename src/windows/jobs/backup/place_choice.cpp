#include "windows/jobs/backup/place_choice.h"

#include "windows/kit/folder_browser.h"

namespace quorvex {

std::optional<std::filesystem::path> ChooseBackupFolder(BackupPlace place, QWidget* parent) {
  std::filesystem::path folder = GetBackupFolder(place);
  if (place == BackupPlace::kBrowse && !BrowseForFolder(parent, folder)) return std::nullopt;
  return folder;
}

}  // namespace quorvex
