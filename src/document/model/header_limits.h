#pragma once

#include "document/model/transcript_header.h"

namespace quorvex {

/// Puts usual values in the place of measures that no page can have, so that a damaged or hostile
/// file can't stop or exhaust whoever lays its pages out.
void CorrectMeasures(TranscriptHeader& header);

}  // namespace quorvex
