#pragma once

#include <filesystem>
#include <vector>

#include "core/result.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

/// The entries of the starter dictionary that comes with the program.
std::vector<DixEntry> StarterEntries();

/// Makes a new user's first dictionary, with the starter entries.
Result MakeFirstDictionary(const std::filesystem::path& path);

}  // namespace quorvex
