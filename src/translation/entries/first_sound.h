#pragma once

#include <string_view>

namespace quorvex {

/// Whether a word, or the first choice of a conflict, begins with a vowel. In English its sound
/// counts, which decides between "a" and "an".
bool BeginsWithVowel(std::string_view text);

}  // namespace quorvex
