#pragma once

#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CDixDoc;
class CUserSet;

/// Which further entries are to be derived from a new one.
struct MoreEntries {
  /// The most entries that are derived. Nobody would look through more, and a long outline has
  /// millions.
  static constexpr std::size_t kMost = 1000;

  bool misstrokes = false;  ///< entries with a key that was dragged along or dropped
  bool normalize = true;    ///< entries with other steno for the same sounds
  bool integral = true;     ///< with the keys of a prefix or suffix inside the word's strokes
};

/// Derives further entries from `entry`, which isn't among them itself.
std::vector<DixEntry> BuildSuggestions(const DixEntry& entry, const MoreEntries& wanted,
                                       const CUserSet& user);

/// Stores the entries. Where strokes have another text already, the user is asked, and may stop.
/// Returns the entries that were stored.
std::vector<DixEntry> AddSuggestedEntries(const std::vector<DixEntry>& entries,
                                          CDixDoc& dictionary);

}  // namespace quorvex
