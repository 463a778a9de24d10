#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// What the commands of a text field do to its words.

struct WordRange {
  int start = 0;
  int length = 0;

  bool operator==(const WordRange&) const = default;
};

std::vector<WordRange> FindMisspelledWords(std::u16string_view text);
/// The word around a place. Hyphens end it.
WordRange FindWordAt(std::u16string_view text, int place);

/// Tries accents on the letters of a word until the speller knows it: "fiance" becomes "fiancé".
/// A word that has accents goes on to its next spelling.
std::u16string Internationalize(std::u16string word);

/// "^ing" joins the end of the text, "re^" its start.
std::u16string AddAffix(std::u16string text, std::string affix);

}  // namespace quorvex
