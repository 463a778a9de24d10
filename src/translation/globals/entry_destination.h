#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "settings/user_settings.h"

namespace quorvex {

class CEngDoc;

/// A new entry as the user has defined it.
struct EntryDefinition {
  DixEntry entry;
  int destination = kGlobalMain;  ///< a GlobalDestination, or further dictionaries
  /// Of a text global: the words that the entry's text replaces. The entry's key is of no concern.
  std::string find_text;
  bool all = false;               ///< the global also goes back from its start
  bool prompt = false;            ///< and asks at every place
  bool more_suggestions = false;  ///< other entries for the same text are to be suggested

  bool IsTextGlobal() const { return !find_text.empty(); }
};

/// The place of a destination in a list of job dictionaries; -1 when it is no job dictionary.
int JobDictionaryIndex(int destination);

/// The job dictionaries that entries can go to, by their places: those of the transcript, or the
/// user's without one. A place that has none has an empty name.
std::vector<std::string> GetJobDictionaryNames(CEngDoc* document);

/// The file of a job dictionary or of the translation's own; empty for other destinations, and when
/// there is none. A transcript uses the dictionary from now on.
std::filesystem::path PrepareDestination(int destination, CEngDoc* document);

/// Where an entry with this text goes unless the user says otherwise: names may have a place of
/// their own.
int SuggestDestination(std::string_view text, bool is_text_global, const EditSettings& settings);

}  // namespace quorvex
