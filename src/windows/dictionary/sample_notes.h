#pragma once

#include <filesystem>

#include "core/result.h"

namespace quorvex {

/// Writes a page of testimony as steno notes, for a newcomer who has no writer at hand. If the file
/// exists already, it stays as it is.
Result MakeSampleNotes(const std::filesystem::path& path);

}  // namespace quorvex
