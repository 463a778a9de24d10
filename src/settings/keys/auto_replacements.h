#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "settings/rules/rule_lists.h"

namespace quorvex {

struct AutoReplacement {
  std::u16string word;  ///< what stands in the place of the typed one
  std::string macros;   ///< to be played afterwards: from the first "{M:" on

  bool operator==(const AutoReplacement&) const = default;
};

/// What the first fitting line "pattern=replacement" makes of a word. A pattern is the whole word,
/// "*" and its end, or its start and "*"; then only that end or start is replaced.
std::optional<AutoReplacement> FindAutoReplacement(const StringList& lines,
                                                   std::u16string_view word);

}  // namespace quorvex
