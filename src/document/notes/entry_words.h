#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "document/model/stroke_order.h"

namespace quorvex {

/// A word that strokes have written, and where it stands. An entry that begins further paragraphs
/// has one without text at the start of each.
struct WrittenWord {
  const CParagraph* paragraph = nullptr;
  int index = -1;
  std::u16string text = {};  ///< in small letters
};

/// What strokes have written together, also in the paragraphs behind theirs.
struct EntryWords {
  StrokesOfParagraph strokes;
  std::vector<WrittenWord> words;
};

/// All entries that have words in the paragraph. The first one may have begun above it.
std::vector<EntryWords> ListEntryWords(const CParagraph& paragraph);

/// Finds each word in another version of their text, which may lack some or have others in their
/// place: the index there, or -1.
template <typename Word, typename Other>
std::vector<int> PairWords(const std::vector<Word>& words, const std::vector<Other>& others) {
  std::vector<int> pairs(words.size(), -1);
  std::size_t i = 0, k = 0;
  while (i < words.size() && k < others.size()) {
    // Behind what differs they go on with the nearest word that both have.
    const std::size_t left = words.size() - i + others.size() - k;
    std::size_t apart = 0, own = 0;
    const auto is_found = [&] {
      for (own = 0; own <= apart; ++own) {
        const std::size_t word = i + own, other = k + apart - own;
        const bool is_same =
            word < words.size() && other < others.size() && words[word].text == others[other].text;
        if (is_same && (apart == 0 || !words[word].text.empty())) return true;
      }
      return false;
    };
    while (apart < left && !is_found()) ++apart;
    if (apart == left) break;
    i += own;
    k += apart - own;
    pairs[i++] = static_cast<int>(k++);
  }
  return pairs;
}

}  // namespace quorvex
