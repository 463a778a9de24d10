#pragma once

#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

class CDixDoc;
class CDocHandle;

/// Suggestions for dialogs in which the user defines an entry.
class EntrySuggester {
 public:
  /// What the entry's strokes may have meant, the best first. `start` and `end` are their place in
  /// a transcript, if they have one. `other_analysis` is the user's second choice of method.
  virtual std::vector<std::string> SuggestTexts(const DixEntry& entry, const CDocHandle* start,
                                                const CDocHandle* end, bool other_analysis) = 0;

  /// Offers other entries that go with a new one. Returns those that the user has added to the
  /// dictionary.
  virtual std::vector<DixEntry> SuggestMoreEntries(QWidget* parent, const DixEntry& entry,
                                                   CDixDoc& dictionary) = 0;

 protected:
  ~EntrySuggester() = default;
};

}  // namespace quorvex
