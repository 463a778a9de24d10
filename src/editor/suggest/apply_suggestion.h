#pragma once

#include <optional>

#include "dictionary/suggestion_item.h"

namespace quorvex {

class EditSession;

/// Applies a suggestion that changes the text at the cursor, as one step. Does nothing for other
/// items.
void ApplySuggestion(EditSession& edit, const SuggestionItem& item);

/// Replaces the text of the block, or of as many strokes from the cursor on as the entry has, by
/// the entry's text. If the dictionaries have no entry for these strokes, returns one that could be
/// added.
std::optional<DixEntry> ReplaceByEntry(EditSession& edit, DixEntry entry);

}  // namespace quorvex
