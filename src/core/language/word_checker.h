#pragma once

#include <string_view>

namespace quorvex {

/// What the speller says of exactly this word. Everybody but the functions for words asks
/// `SpellCheckWord`.
bool IsKnownWord(std::string_view word);

}  // namespace quorvex
