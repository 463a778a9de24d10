#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// The spelling library knows no words with hyphens or signs in them: "Smith-Jones" and "AT&T" are
// judged and learned piece by piece.

/// Splits a word such as "AT&T" into its stretches of letters, digits and apostrophes.
std::vector<std::string> SplitCompound(std::string_view word);

/// Whether the speller accepts the whole word, or else each of its pieces.
bool IsSpelledRight(std::string_view word);

/// Adds the word, or else each of its pieces, to a list of the speller, without saving the list and
/// without telling the user.
bool LearnWord(const std::string& list, std::string_view word);

/// Splits a text into its runs of word characters.
std::vector<std::string> SplitIntoWords(std::string_view text);

}  // namespace quorvex
