#pragma once

#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Reads entries from lines that have steno, a tab and text. Steno in double quotes is a text key.
/// Other lines are skipped.
std::vector<DixEntry> EntriesFromText(std::string_view lines, LayoutId layout = kStandardLayout);

}  // namespace quorvex
