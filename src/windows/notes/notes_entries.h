#pragma once

#include <optional>

#include "translation/globals/entry_destination.h"

namespace quorvex {

class CNoteChildFrame;

/// Lets the user define the marked strokes, and stores the entry.
void DefineMarkedStrokes(CNoteChildFrame& window);
/// Nothing is marked afterwards.
void StoreEntryInDictionary(CNoteChildFrame& window, const EntryDefinition& definition);

// For the list of suggestions, whose context the window's tape knows.

/// The names of the job dictionary and of the user's next three; empty where there is none.
std::vector<std::string> GetSuggestedDictionaries(const CNoteChildFrame& window);
/// Where an item with this code stores the entry that was picked before; nothing for other items.
std::optional<int> DestinationOfSuggestion(int code);

}  // namespace quorvex
