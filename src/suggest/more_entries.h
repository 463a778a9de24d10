#pragma once

#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CDixDoc;
class CUserSet;

/// Which entries are derived from a new one.
struct MoreEntries {
  /// Nobody looks through more, and a long outline has millions.
  static constexpr std::size_t kMost = 1000;

  bool misstrokes = false;  ///< with a key dragged along or dropped
  bool normalize = true;    ///< with other steno for the same sounds
  bool integral = true;     ///< with prefixes and suffixes inside its strokes
};

/// The entry itself is not among them.
std::vector<DixEntry> BuildSuggestions(const DixEntry& entry, const MoreEntries& wanted,
                                       const CUserSet& user);

/// Asks where strokes have another text already, until the user stops. Returns what was stored.
std::vector<DixEntry> AddSuggestedEntries(const std::vector<DixEntry>& entries,
                                          CDixDoc& dictionary);

}  // namespace quorvex
