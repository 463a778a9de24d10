#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>

#include "core/result.h"

namespace quorvex {

/// Is told of each piece of a long file that has been dealt with. False gives the work up, and the
/// target stays as it was.
using ByteWatch = std::function<bool(std::size_t bytes)>;

/// What work returns when its watch has given up.
inline Result GivenUp() { return Result::Failure("The work was cancelled."); }

/// CopyFileWhole for a file that takes its time.
Result CopyFileWatched(const std::filesystem::path& source, const std::filesystem::path& target,
                       const ByteWatch& watch);

}  // namespace quorvex
