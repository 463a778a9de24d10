#pragma once

#include <optional>

#include "translation/globals/entry_destination.h"

namespace quorvex {

class CNoteChildFrame;

/// Lets the user define an entry for the marked strokes, and stores it.
void DefineMarkedStrokes(CNoteChildFrame& window);
/// Stores an entry for the marked strokes. Afterwards nothing is marked.
void StoreEntryInDictionary(CNoteChildFrame& window, const EntryDefinition& definition);

// These two are for the list of suggestions, whose choices depend on what is marked in the window.

/// The names of the job's dictionary and of the three after it; empty for those that aren't set.
std::vector<std::string> GetSuggestedDictionaries(const CNoteChildFrame& window);
/// The dictionary in which a suggestion with this code stores the entry that was picked before.
/// Nothing for other suggestions.
std::optional<int> DestinationOfSuggestion(int code);

}  // namespace quorvex
