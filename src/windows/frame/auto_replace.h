#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Looks up a finished word in the user's automatic replacements. If there is one, returns true and
/// puts the new text into `word`. The entry's macros are played once the caller has returned.
bool AutoReplaceWord(std::u16string& word);

/// Types the text before each "{M:name}" and runs that macro.
void RunInlineMacros(std::string_view text);

}  // namespace quorvex
