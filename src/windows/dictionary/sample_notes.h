#pragma once

#include <filesystem>

#include "core/result.h"

namespace quorvex {

/// A page of testimony as steno notes, for a newcomer who has no writer at hand. A file that is
/// there already stays as it is.
Result MakeSampleNotes(const std::filesystem::path& path);

}  // namespace quorvex
