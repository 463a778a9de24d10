#pragma once

#include <string>
#include <string_view>

namespace quorvex::xml {

/// A paragraph's text as it comes back from a file, which keeps no code that says nothing: a kind
/// of text that is in force already, units without a meaning.
std::u16string StoredText(std::u16string_view text);

/// Where the character at the index stands in that text.
int StoredIndex(std::u16string_view text, int index);

}  // namespace quorvex::xml
