#pragma once

#include <string>
#include <vector>

#include "settings/user_set.h"

namespace quorvex {

/// What a word, or a word with the one before it, can be turned into.
struct WordFlip {
  std::vector<std::u16string> choices;  ///< none: no rule applies
  bool takes_previous = false;
};

/// Contracts or expands by the user's list, else by the rules of English. `previous` is empty when
/// no word stands directly before. A word in "'s" is taken for a possessive unless `s_is_verb`.
WordFlip FlipContraction(const std::u16string& previous, const std::u16string& word,
                         const std::vector<Contraction>& list, bool s_is_verb);

/// The next one of dogs, dog's, dogs', dogs's.
std::u16string FlipPossessive(const std::u16string& word);

}  // namespace quorvex
