#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// The spelling library knows no words with hyphens or signs in them: "Smith-Jones" and "AT&T" are
// judged and learned piece by piece.

/// The stretches of letters, digits and apostrophes.
std::vector<std::string> SplitCompound(std::string_view word);

/// Whether SpellCheckWord takes the word or else each of its pieces.
bool IsSpelledRight(std::string_view word);

/// Adds the word, or its pieces, to a list of the speller, without saving and without a message.
bool LearnWord(const std::string& list, std::string_view word);

/// The runs of word characters.
std::vector<std::string> SplitIntoWords(std::string_view text);

}  // namespace quorvex
