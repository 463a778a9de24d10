#pragma once

#include <optional>

#include "translation/text/output_writer.h"
#include "translation/text/tran_state.h"

namespace quorvex {

class CTranInfo;

/// Whether the stroke before it has begun the paragraph in the midst of its text, as the second one
/// of "yes{N}sir". The pieces of an entry get times a little apart, and nobody else's paragraph has
/// such a time.
bool IsBegunWithinEntry(const CParagraph& paragraph);

/// Takes the last translation out of a transcript that an earlier session has written, as well as
/// the text itself tells what it was. Returns the number of strokes that have no text any more;
/// nothing when the transcript ends in text without strokes.
std::optional<int> TakeBackEarlierText(CTranInfo& stage, OutputWriter& writer, TranState& state);

}  // namespace quorvex
