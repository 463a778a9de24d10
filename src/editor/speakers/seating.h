#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Adds microphones to a transcript that has none: one for each channel that was recorded, and
/// always one for the first.
void AddChannelMicrophones(CEngDoc& document);

/// The channel of the microphone that is nearest to who speaks at the position. -1 without
/// microphones; 0 when the speaker isn't known.
int GetSpeakerChannel(const CEngDoc& document, const CDocHandle* at);

}  // namespace quorvex
