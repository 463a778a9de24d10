#pragma once

#include <vector>

#include "audio/speech/words/speech_word.h"

namespace quorvex {

class CDocHandle;
class CWriter;

/// Gives the times of final words to the strokes that went out before they were known: to the
/// last ones of the transcript, which ends at `end`, and to those that wait in the writer.
/// `recorded` is where a recording of the room stands now, if there is one.
void RepairStrokeTimes(const std::vector<SpeechWord>& final_words, const CDocHandle& end,
                       CWriter& writer, std::int32_t recorded = 0);

}  // namespace quorvex
