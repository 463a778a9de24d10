#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// For a transcript in the format of the program's first years, which can only be read: offers to
/// convert it. Then the old file is copied to the folder OLD, and the transcript is saved in the
/// present format.
void OfferConversion(CEngDoc& document);

}  // namespace quorvex
