#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Whether the transcript's automatic index says of one of its items that it stands elsewhere than
/// it does now. What the user has taken out of the index doesn't count, nor what other transcripts
/// have put into it.
bool IsIndexOutdated(CEngDoc& document);

}  // namespace quorvex
