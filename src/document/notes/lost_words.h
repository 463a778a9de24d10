#pragma once

#include <string>
#include <vector>

namespace quorvex {

class CEngDoc;

/// How many words stand in a transcript and not in another one at their place: those beyond the
/// longest row that both have in the same order. Words of strokes that aren't in the `notes` don't
/// count (see `IdentifyNotes`).
int CountLostWords(const CEngDoc& transcript, const CEngDoc& again,
                   const std::vector<std::string>& notes);

}  // namespace quorvex
