#pragma once

#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// To be called when the list of speakers was changed otherwise than by a renaming: rows were
/// deleted, cleared or filled, or a name in entries means somebody else now. What has been written
/// keeps its names, also when the notes are translated again.
void KeepFormerSpeakers(CEngDoc& document, const std::vector<SpeakerEntry>& before);

}  // namespace quorvex
