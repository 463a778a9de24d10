#pragma once

#include <optional>

#include "translation/text/output_writer.h"
#include "translation/text/tran_state.h"

namespace quorvex {

class CTranInfo;

/// Takes the last translation out of a transcript that an earlier session has written, as well as
/// the text itself tells what it was. Returns the number of strokes that have no text any more;
/// nothing when the transcript ends in text without strokes.
std::optional<int> TakeBackEarlierText(CTranInfo& stage, OutputWriter& writer, TranState& state);

}  // namespace quorvex
