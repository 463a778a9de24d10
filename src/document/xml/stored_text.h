#pragma once

#include <string>
#include <string_view>

namespace quorvex::xml {

/// A paragraph's text as it will be after saving and reading it. Codes without effect aren't saved:
/// a kind of text that is in force already, and units without a meaning.
std::u16string StoredText(std::u16string_view text);

/// The index that a character has in the text returned by StoredText.
int StoredIndex(std::u16string_view text, int index);

}  // namespace quorvex::xml
