#pragma once

#include <filesystem>

#include "core/files/file_version.h"

namespace quorvex {

/// When a file was last changed, for questions whether another may take its place. The last changes
/// of a dictionary may still be in its journal, and those of a transcript in its change log.
FileVersion GetPresentVersion(const std::filesystem::path& file);

}  // namespace quorvex
