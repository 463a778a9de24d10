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

/// What a global meets besides its transcript. What isn't set isn't there.
struct GlobalSurroundings {
  std::filesystem::path dictionary;  ///< gets the entry
  CDixDoc* main_dictionary = nullptr;
  RealtimeOutputs* outputs = nullptr;
  /// Lets the user add other entries for the same text, and returns those he took.
  std::function<std::vector<DixEntry>(const DixEntry& entry, CDixDoc& dictionary)> suggest_more;
};

/// The reading of some strokes that the user has picked last, `edit.Get<PickedReading>()`. When it
/// becomes a global, Unglobal brings back what stood there before.
struct PickedReading {
  explicit PickedReading(EditSession&) {}

  DixEntry entry;
  std::string old_text;
  ReplacedStrokes place;
};

/// Stores the entry and replaces its strokes, or its words, from the block or the cursor on. What
/// was done before can't be undone afterwards; the way back is Unglobal.
void DefineGlobal(EditSession& edit, const EntryDefinition& definition,
                  const GlobalSurroundings& around);

/// The globals that can be taken back, the oldest first, and taking one back.
std::vector<std::string> ListGlobals(CEngDoc& document);
void Unglobal(EditSession& edit, int index);

/// Runs every entry of a dictionary as a global from the cursor on. False when it can't be opened.
bool ApplyGlobals(EditSession& edit, const std::filesystem::path& dictionary);

/// When the entry gives a speaker's strokes another name than the main dictionary has, the user can
/// have the transcript's speaker renamed. To be called before the entry is stored.
void OfferSpeakerRename(CEngDoc& document, const DixEntry& entry, CDixDoc* main_dictionary);

}  // namespace quorvex
