#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/findings.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

/// What a reader has made of another system's dictionary.
struct ReadDictionary {
  std::vector<DixEntry> entries;
  Findings not_understood;
  Findings redundant;  ///< left out, since the user wanted it so
  bool is_cut_off = false;
};

/// Makes an entry from its steno and its text. Steno between double quotes is a text key. Nothing
/// when one half is missing.
std::optional<DixEntry> MakeImportedEntry(std::string_view steno, std::string text,
                                          LayoutId layout);

}  // namespace quorvex
