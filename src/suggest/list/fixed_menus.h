#pragma once

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CUserSet;
class UntranAnalyzer;

/// The windows of dictionaries and notes say by these numbers what they show.
enum class SuggestionContext {
  kMainWindow = 0,
  kNoEntries = 1,
  kEntry = 2,
  kMarkedEntries = 3,
  kNoStrokes = 4,
  kStrokes = 5,
  kMarkedStrokes = 7,
  kDictionaryForStrokes = 8,  ///< where the selected entry is to go
  kDictionaryForText = 10,
  kPunctuation = 11,
  kSurround = 12,
  kFindEntries = 13,
  kFilteredEntry = 0x100 + kEntry,
  kFoundStrokes = 0x100 + kStrokes,
};

/// Fills the list anew. Only marked strokes, which are the list's selected entry, need an analyser.
void BuildMenu(SuggestionList& list, SuggestionContext context, const CUserSet& user,
               UntranAnalyzer* analyzer = nullptr);

/// Adds so many other texts for the strokes of the selected entry, at most.
void AddUntranSuggestions(SuggestionList& list, UntranAnalyzer& analyzer, int count);

}  // namespace quorvex
