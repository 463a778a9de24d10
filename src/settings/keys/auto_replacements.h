#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "settings/rules/rule_lists.h"

namespace quorvex {

struct AutoReplacement {
  std::u16string word;  ///< the typed word with its replacement
  std::string macros;   ///< macros to play afterwards: the line's text from the first "{M:" on

  bool operator==(const AutoReplacement&) const = default;
};

/// What a word becomes by the first line "pattern=replacement" that fits it. A pattern is a whole
/// word, or an end or a beginning with "*" for the rest ("*ing", "un*"); then only that end or
/// beginning is replaced.
std::optional<AutoReplacement> FindAutoReplacement(const StringList& lines,
                                                   std::u16string_view word);

}  // namespace quorvex
