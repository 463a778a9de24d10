#pragma once

#include <filesystem>
#include <optional>

#include "jobs/backup/backup_places.h"

class QWidget;

namespace quorvex {

/// The folder that belongs to a backup place. For the last place the user chooses the folder, and
/// may cancel.
std::optional<std::filesystem::path> ChooseBackupFolder(BackupPlace place, QWidget* parent);

}  // namespace quorvex
