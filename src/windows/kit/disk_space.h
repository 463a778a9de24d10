#pragma once

#include <cstdint>
#include <filesystem>

namespace quorvex {

/// What is free for the user where the folder lies; -1 when that can't be told.
std::int64_t GetFreeDiskBytes(const std::filesystem::path& folder);

}  // namespace quorvex
