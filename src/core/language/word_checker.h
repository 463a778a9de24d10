#pragma once

#include <string_view>

namespace quorvex {

/// Whether the speller knows exactly this word. Only the functions for words ask here; everybody
/// else calls `SpellCheckWord`.
bool IsKnownWord(std::string_view word);

}  // namespace quorvex
