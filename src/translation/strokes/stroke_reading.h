#pragma once

#include <string>
#include <vector>

#include "translation/globals/scratch_transcript.h"
#include "translation/globals/translations.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {

// What strokes mean if no others follow.

/// The entry that the first of these strokes make. A spoken word may take several.
TranslatedEntry ReadWithoutWaiting(CEngDoc& document, const DictionarySearch& search,
                                   const std::string& keys, LayoutId layout, int word_length = 1);
/// The entries that all of them make.
std::vector<TranslatedEntry> ReadWithoutWaiting(CEngDoc& document, const DictionarySearch& search,
                                                const std::vector<ParagraphUnit>& strokes);

/// What entries are to those that have written the words before them.
struct Continuation {
  bool is_same_word = false;  ///< or number: "'s", a hyphen or "hundred"
  std::string choice = {};    ///< which text of a conflict before them they ask for; else empty
};

/// Writes the old entries from `begin` on once more, with the next ones behind them.
Continuation ReadContinuation(CEngDoc& document, const Translation& begin, WritingModes modes,
                              const std::vector<TranslatedEntry>& old,
                              const std::vector<TranslatedEntry>& next);

}  // namespace quorvex
