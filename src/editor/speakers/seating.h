#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// A transcript without microphones gets one for each channel that has been recorded, and always
/// for the first.
void AddChannelMicrophones(CEngDoc& document);

/// The channel of the microphone that is nearest to who speaks at the position. -1 without
/// microphones; 0 when the speaker isn't known.
int GetSpeakerChannel(const CEngDoc& document, const CDocHandle* at);

}  // namespace quorvex
