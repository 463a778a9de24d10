#pragma once

#include <optional>
#include <string>

#include "dictionary/list/dix_list.h"

namespace quorvex {

/// What is to be found in a dictionary, as regular expressions, and perhaps to be replaced.
struct DixSearch {
  std::string steno_pattern;
  std::string text_pattern;
  std::string new_steno;  ///< "\1" stands for the first group of the pattern
  std::string new_text;
  std::string name;  ///< by which the user is told that nothing was found

  bool ReplacesSteno() const { return !steno_pattern.empty() && !new_steno.empty(); }
  bool ReplacesText() const { return !text_pattern.empty() && !new_text.empty(); }
};

/// Lists only what is found or, with a replacement, offers each listed entry that is found for
/// change; that is one step for Undo.
void FindEntries(DixList& list, const DixSearch& search);

/// The text filter that an item of the suggestion list stands for; nothing for other items.
std::optional<std::string> FilterOfSuggestion(int code);

}  // namespace quorvex
