#pragma once

#include "document/eng_doc.h"

namespace quorvex {

// Counting a transcript's words, untranslates and conflicts, one paragraph at a time.

/// Begins a count at the start. `background`: the program's pump goes on with it.
void ResetStatistics(CEngDoc& document, bool background);
/// The same after a translation, which nobody need have edited: the totals, which are billed, go
/// into the file even if that has all the text already.
void CountTranslation(CEngDoc& document);
/// Counts the next paragraph. The last one puts the totals into the header. A count that was not
/// begun for the background is left alone there.
void UpdateStatisticsStep(CEngDoc& document, bool background);
bool IsCountingStatistics(const CEngDoc& document);
/// The line that the count has reached.
int GetStatisticsLine(const CEngDoc& document);

}  // namespace quorvex
