#pragma once

#include <filesystem>
#include <memory>

#include "core/result.h"
#include "dictionary/dix_options.h"

namespace quorvex {

class CUserSet;

/// What dictionaries take from the user's settings.
std::shared_ptr<const DixOptions> MakeDixOptions(const CUserSet& user);

/// A new user's first dictionary: what the program brings along, to begin with.
Result MakeFirstDictionary(const std::filesystem::path& path);

}  // namespace quorvex
