#pragma once

#include <string>
#include <vector>

#include "settings/user_set.h"

namespace quorvex {

/// The words into which a word, or a word with the one before it, can be changed.
struct WordFlip {
  std::vector<std::u16string> choices;  ///< empty: no rule applies
  bool takes_previous = false;
};

/// Contracts or expands a word by the user's list or, if that doesn't have it, by the rules of
/// English. `previous` is the word directly before, or empty. "'s" counts as a possessive unless
/// `s_is_verb`.
WordFlip FlipContraction(const std::u16string& previous, const std::u16string& word,
                         const std::vector<Contraction>& list, bool s_is_verb);

/// The next one of dogs, dog's, dogs', dogs's. Initials have no plural: J.D., J.D.'s.
std::u16string FlipPossessive(const std::u16string& word);

}  // namespace quorvex
