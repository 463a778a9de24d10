#pragma once

#include <cstdint>
#include <filesystem>

#include "core/files/watched_copy.h"
#include "core/result.h"

namespace quorvex {

// Single steps that ask nothing and may run on any thread. However one ends, be it with the
// program, the file stands whole under its old name or its new one.

/// 0 for a file that isn't there.
std::uint64_t GetFileSize(const std::filesystem::path& file);

/// Deletes the hidden halves of copies that a crash or a power cut has left in a folder.
void RemoveAbandonedCopies(const std::filesystem::path& folder);

/// Fails where the new name is taken.
Result RenameWithoutReplacing(const std::filesystem::path& from, const std::filesystem::path& to);

/// Moves a file, also over an existing one. Between disks, the source is deleted once its copy
/// stands.
Result MoveFileWhole(const std::filesystem::path& source, const std::filesystem::path& target,
                     const ByteWatch& watch = {});

}  // namespace quorvex
