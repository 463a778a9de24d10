#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CNoteDoc;

// The computer misses strokes while the cable is out. The first one behind such a gap bears the
// mark `kBehindGap` in the notes. When the machine's file is read later, it has what was missed.

/// Gives strokes of a machine's file that fill a gap in a job the times of that gap, and the first
/// one a mark of its own. `places` says for each stroke of the job where it stands in the file;
/// those are `left_out`. Gaps in which nothing was missed lose their mark.
void FitIntoGaps(CNoteDoc& job, const std::vector<int>& places, const std::vector<bool>& left_out,
                 std::vector<TimedStroke>& file);

/// Moves strokes that were read in to the gaps that they fill, whose marks go. To be called before
/// all of the notes are translated anew.
void FillGaps(CNoteDoc& notes);

}  // namespace quorvex
