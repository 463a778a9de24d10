#pragma once

#include <string>

#include "translation/entries/tran_entry.h"

namespace quorvex {

/// Makes one unit of an entry that offers several texts, each behind a "\". The unit waits for the
/// next word when that can decide it; otherwise it is written with all its choices.
void SetConflict(CTranEntry& unit, std::string text, std::string conflict_data, bool pick_anyway);

/// Chooses between "a" and "an" and the like by how the next word begins. Other units (marks,
/// paragraphs) leave the first choice.
void ResolveArticle(CTranEntry& conflict, const CTranEntry& next);

/// Chooses by the words on both sides: whether affixes give known words, by what the dictionary has
/// learned of this conflict, and by which kinds of words usually stand between such neighbours.
/// With `pick_anyway` the first choice is taken when nothing decides; without it the text keeps all
/// choices then.
void ResolveConflict(CTranEntry& conflict, CTranEntry left, CTranEntry right, bool pick_anyway);

}  // namespace quorvex
