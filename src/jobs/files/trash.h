#pragma once

#include <filesystem>

#include "core/result.h"

namespace quorvex {

// The recycle bin that Linux desktops share: the user's own for the disk of the home folder, and
// one at the top of every other disk.

/// Whether files of this folder can be brought back after they were deleted.
bool HasTrash(const std::filesystem::path& folder);

Result MoveToTrash(const std::filesystem::path& file);
/// Puts the content of a file into the bin that is about to be replaced as a whole. The file itself
/// stays.
Result KeepInTrash(const std::filesystem::path& file);

}  // namespace quorvex
