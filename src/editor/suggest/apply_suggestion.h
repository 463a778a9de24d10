#pragma once

#include <optional>

#include "dictionary/suggestion_item.h"

namespace quorvex {

class EditSession;

/// Carries out an item that changes the text at the cursor, as one step. Other items do nothing.
void ApplySuggestion(EditSession& edit, const SuggestionItem& item);

/// Writes the entry's text for the block, or for as many strokes from the cursor on as the entry
/// has. When these had no entry of their own, an entry is returned that a dictionary could take.
std::optional<DixEntry> ReplaceByEntry(EditSession& edit, DixEntry entry);

}  // namespace quorvex
