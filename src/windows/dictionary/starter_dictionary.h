#pragma once

#include <filesystem>
#include <vector>

#include "core/result.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

/// What the program brings along, to begin with.
std::vector<DixEntry> StarterEntries();

/// A new user's first dictionary, with those entries.
Result MakeFirstDictionary(const std::filesystem::path& path);

}  // namespace quorvex
