#pragma once

#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// The entries of a dictionary of version 8, with their texts in our spelling. The format has no
/// mark of its own: of another file there are none, or senseless ones.
std::vector<DixEntry> ReadVersion8Dictionary(std::string_view file, LayoutId layout);

}  // namespace quorvex
