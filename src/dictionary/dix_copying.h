#pragma once

#include "dictionary/dix_registry.h"

namespace quorvex {

// Whoever copies a dictionary's file gets no journal with it, so the file has to hold everything
// first.

/// Saves the dictionary, also one that others share. False when that failed, which the user has
/// been told.
bool SaveForCopy(CDixDoc& dictionary);
/// The same for a file that need not be open: a crash may have left changes in its journal.
bool SaveForCopy(const std::filesystem::path& file, DixRegistry& registry);

}  // namespace quorvex
