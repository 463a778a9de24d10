#pragma once

#include <string_view>

#include "interchange/dictionaries/read_dictionary.h"

namespace quorvex {

/// The entries of a dictionary of version 8, with their texts in our spelling. The format has no
/// signature: a file of another kind gives no entries, or senseless ones.
ReadDictionary ReadVersion8Dictionary(std::string_view file, LayoutId layout);

}  // namespace quorvex
