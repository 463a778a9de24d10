#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// A transcript in the format of the system's first years can only be read. The user may have it
/// converted: the old file moves to the folder OLD, and the transcript is saved in today's format.
void OfferConversion(CEngDoc& document);

}  // namespace quorvex
