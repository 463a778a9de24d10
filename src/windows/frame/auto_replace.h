#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Looks a finished word up among the user's automatic replacements. True when one fits: `word`
/// holds the new text then, and the entry's macros play once the caller has returned.
bool AutoReplaceWord(std::u16string& word);

/// Types the text before each "{M:name}" and runs that macro.
void RunInlineMacros(std::string_view text);

}  // namespace quorvex
