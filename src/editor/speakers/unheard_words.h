#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// To be called again and again while a transcript is written. Somebody may have got another name
/// while the cable was out, and the machine brings what was said meanwhile. Those words have the
/// name from before. Asks the user whether some of them were said under the new one, and corrects
/// these.
void AskWhoSpokeUnheard(CEngDoc& document);

}  // namespace quorvex
