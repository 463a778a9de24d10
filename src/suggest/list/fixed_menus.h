#pragma once

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;
class UntranAnalyzer;

/// What a window shows, which decides about its list. Windows of dictionaries and notes give these
/// numbers.
enum class SuggestionContext {
  kMainWindow = 0,
  kNoEntries = 1,
  kEntry = 2,
  kMarkedEntries = 3,
  kNoStrokes = 4,
  kStrokes = 5,
  kMarkedStrokes = 7,
  kDictionaryForStrokes = 8,  ///< which dictionary the selected entry is to go into
  kDictionaryForText = 10,
  kPunctuation = 11,
  kSurround = 12,
  kFindEntries = 13,
  kFilteredEntry = 0x100 + kEntry,
  kFoundStrokes = 0x100 + kStrokes,
};

/// Fills the list anew for a context. `analyzer` is needed only for marked strokes, which are in
/// the list's `selected_entry`.
void BuildMenu(SuggestionList& list, SuggestionContext context, const CUserSet& user,
               UntranAnalyzer* analyzer = nullptr);

/// Offers up to `count` other texts for the strokes of the list's selected entry.
void AddUntranSuggestions(SuggestionList& list, UntranAnalyzer& analyzer, int count);

}  // namespace quorvex
