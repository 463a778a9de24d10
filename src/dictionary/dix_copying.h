#pragma once

#include "dictionary/dix_registry.h"

namespace quorvex {

// A dictionary has to be saved before its file is copied: the changes in its journal don't go with
// the copy.

/// Saves the dictionary, also one that others share. False when that failed, which the user has
/// been told.
bool SaveForCopy(CDixDoc& dictionary);
/// As above, for a file that may not be open. It is saved all the same, since a crash may have left
/// changes in its journal.
bool SaveForCopy(const std::filesystem::path& file, DixRegistry& registry);

}  // namespace quorvex
