#pragma once

#include <filesystem>
#include <optional>

#include "jobs/backup/backup_places.h"

class QWidget;

namespace quorvex {

/// The folder of a place. For the last of them the user is asked, and may cancel.
std::optional<std::filesystem::path> ChooseBackupFolder(BackupPlace place, QWidget* parent);

}  // namespace quorvex
