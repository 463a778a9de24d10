#pragma once

#include "document/eng_doc.h"

namespace quorvex {

// Counting a transcript's words, untranslates and conflicts, one paragraph at a time.

/// Begins a new count. With `background` the program's pump carries it on.
void ResetStatistics(CEngDoc& document, bool background);
/// Begins a new count after a translation. Its totals are billed, so they are saved even if the
/// text itself is saved already.
void CountTranslation(CEngDoc& document);
/// Counts the next paragraph. After the last one, the totals are stored in the header. With
/// `background`, only a count that was begun for the background goes on.
void UpdateStatisticsStep(CEngDoc& document, bool background);
bool IsCountingStatistics(const CEngDoc& document);
/// The line that the count has reached.
int GetStatisticsLine(const CEngDoc& document);

}  // namespace quorvex
