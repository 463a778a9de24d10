#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// Changes to the words of a text field, as the commands of the field's menu make them.

struct WordRange {
  int start = 0;
  int length = 0;

  bool operator==(const WordRange&) const = default;
};

std::vector<WordRange> FindMisspelledWords(std::u16string_view text);
/// The word around a place in the text. Hyphens part words here.
WordRange FindWordAt(std::u16string_view text, int place);

/// Tries accents on the letters of a word until the speller knows it: "fiance" becomes "fiancé". A
/// word that has accents already becomes the next known spelling.
std::u16string Internationalize(std::u16string word);

/// Attaches an affix to the text: "^ing" to its end, "re^" to its start.
std::u16string AddAffix(std::u16string text, std::string affix);

}  // namespace quorvex
