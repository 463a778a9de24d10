#pragma once

#include <string_view>

namespace quorvex {

/// Whether the speller knows exactly this word. Only the word functions of this folder call it;
/// others call `SpellCheckWord`, which also accepts "Smith's".
bool IsKnownWord(std::string_view word);

}  // namespace quorvex
