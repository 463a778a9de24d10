#pragma once

#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Entries from lines of steno, a tab and text. Steno between double quotes is a text key. Other
/// lines are passed over.
std::vector<DixEntry> EntriesFromText(std::string_view lines, LayoutId layout = kStandardLayout);

}  // namespace quorvex
