#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>

#include "core/result.h"

namespace quorvex {

/// Called with the number of bytes after each piece of a long file. When it returns false the work
/// stops, and the target stays as it was.
using ByteWatch = std::function<bool(std::size_t bytes)>;

/// The result of work that has stopped because its ByteWatch returned false.
inline Result GivenUp() { return Result::Failure("The work was cancelled."); }

/// CopyFileWhole for a file that may be long: `watch` can show the progress and cancel it.
Result CopyFileWatched(const std::filesystem::path& source, const std::filesystem::path& target,
                       const ByteWatch& watch);

}  // namespace quorvex
