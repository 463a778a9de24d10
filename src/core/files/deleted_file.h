#pragma once

#include <filesystem>

#include "core/files/home_folder.h"

namespace quorvex {

enum class DeletedFile { kIsThere, kWasDeleted, kCantBeMade };

/// Makes a file anew that somebody has deleted, moved away or replaced while it was open here; its
/// descriptor still has the content, and is to be opened again afterwards. One that has moved
/// together with its folder `home`, or whose disk is away, counts as being there. What stands in
/// its place is moved aside, to the name that `put_aside` then holds. When that can't be done,
/// errno says why.
DeletedFile BringBackDeleted(int descriptor, HomeFolder& home, const std::filesystem::path& path,
                             std::filesystem::path& put_aside);

/// Gives a file the name "smith (other version 1).wav". False, with errno, when that fails.
bool PutAside(const std::filesystem::path& path, std::filesystem::path& new_name);

}  // namespace quorvex
