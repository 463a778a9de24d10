#pragma once

#include <optional>
#include <string>

#include "dictionary/list/dix_list.h"

namespace quorvex {

/// A search in a dictionary by regular expressions, and the texts that replace what is found.
struct DixSearch {
  std::string steno_pattern;
  std::string text_pattern;
  std::string new_steno;  ///< "\1" stands for what the pattern's first group has found
  std::string new_text;
  std::string name;  ///< how the message that nothing was found names the search

  bool ReplacesSteno() const { return !steno_pattern.empty() && !new_steno.empty(); }
  bool ReplacesText() const { return !text_pattern.empty() && !new_text.empty(); }
};

/// Without a replacement, lists only the entries that are found. With one, goes through the listed
/// entries that match and offers to change each; all changes are one step for Undo.
void FindEntries(DixList& list, const DixSearch& search);

/// The text pattern by which the list is filtered for an item of the suggestion list; nothing when
/// the item is no such filter.
std::optional<std::string> FilterOfSuggestion(int code);

}  // namespace quorvex
