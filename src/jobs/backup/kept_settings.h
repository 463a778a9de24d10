#pragma once

#include <filesystem>

#include "core/result.h"

namespace quorvex {

// Every save of a user's settings renews their copy in the folder BACKUP, also that of a new user
// who has only been made in order to restore. So a backup into that folder keeps them once more, in
// a folder below it.

bool HaveSameContent(const std::filesystem::path& one, const std::filesystem::path& other);

/// Whether the folder is BACKUP, and saving the file has just put its copy there.
bool HasOwnCopyIn(const std::filesystem::path& file, const std::filesystem::path& folder);

/// Puts aside the copy of settings that a backup has made. In other folders there is no need.
Result KeepSettings(const std::filesystem::path& copy);

/// The settings that are to be restored. When the copy is the same as the file that it would
/// replace, these are what has been put aside, else the copy.
std::filesystem::path FindKeptSettings(const std::filesystem::path& copy,
                                       const std::filesystem::path& target);

}  // namespace quorvex
