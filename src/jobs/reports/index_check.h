#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Remembers what the text had for the automatic index that has just been put into it.
void KeepItemsOfIndex(CEngDoc& document);

/// Whether the transcript's automatic index no longer fits its text: an item stands elsewhere now,
/// has other words, or has come or gone since the index was made. What the user has taken out of
/// the index doesn't count, nor what other transcripts have put into it.
bool IsIndexOutdated(CEngDoc& document);

}  // namespace quorvex
