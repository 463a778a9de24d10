#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "editor/edit_session.h"
#include "translation/globals/entry_destination.h"
#include "translation/globals/global_request.h"

namespace quorvex {

class CDixDoc;
class RealtimeOutputs;

/// What a global needs besides its transcript. Members that aren't set are left out.
struct GlobalSurroundings {
  std::filesystem::path dictionary;  ///< the dictionary that gets the entry
  CDixDoc* main_dictionary = nullptr;
  RealtimeOutputs* outputs = nullptr;
  /// Lets the user choose further entries for the same text, stores them and returns them.
  std::function<std::vector<DixEntry>(const DixEntry& entry, CDixDoc& dictionary)> suggest_more;
};

/// The last reading that the user has picked for some strokes: `edit.Get<PickedReading>()`. If it
/// then becomes a global, Unglobal restores the text from before it was picked.
struct PickedReading {
  explicit PickedReading(EditSession&) {}

  DixEntry entry;
  std::string old_text;
  ReplacedStrokes place;
};

/// Stores an entry and replaces its strokes, or its words, from the block or the cursor on. This
/// empties the undo list; Unglobal takes it back.
void DefineGlobal(EditSession& edit, const EntryDefinition& definition,
                  const GlobalSurroundings& around);

/// The globals that can be taken back, the oldest first, and taking one back.
std::vector<std::string> ListGlobals(CEngDoc& document);
void Unglobal(EditSession& edit, int index);

/// Runs every entry of a dictionary as a global from the cursor on. False when it can't be opened.
bool ApplyGlobals(EditSession& edit, const std::filesystem::path& dictionary);

/// If the entry names a speaker differently than the main dictionary does for the same strokes,
/// offers to rename the speaker in the transcript. To be called before the entry is stored.
void OfferSpeakerRename(CEngDoc& document, const DixEntry& entry, CDixDoc* main_dictionary);

}  // namespace quorvex
