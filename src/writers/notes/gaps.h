#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CNoteDoc;

// The computer misses strokes while the cable is out or realtime doesn't run. The first one behind
// such a gap bears the mark `kBehindGap` in the notes. When the machine's file is read later, it
// has what was missed.

/// Gives strokes of a machine's file that a job has missed the times of the gap that they fill, or
/// of which they fill one end, and marks both there. `places` says for each stroke of the job where
/// it stands in the file; those are `left_out`. Gaps in which nothing was missed lose their mark.
void FitIntoGaps(CNoteDoc& job, const std::vector<int>& places, const std::vector<bool>& left_out,
                 std::vector<TimedStroke>& file);

/// Does so with the file of another machine, as of a spare one, of which the job has nothing: its
/// own times may all lie in one gap.
void FitIntoGap(CNoteDoc& job, std::vector<TimedStroke>& file);

/// Notes in the order in which their strokes were written.
struct NotesInOrder {
  std::vector<TimedStroke> strokes;
  std::vector<int> places;  ///< where each stroke of the notes stands there
};
/// Puts strokes that were read in into the gaps that they fill, whose marks go.
NotesInOrder PutIntoGaps(std::vector<TimedStroke> notes);

/// Does so with the notes themselves. To be called before all of them are translated anew.
void FillGaps(CNoteDoc& notes);

/// Gives notes these strokes, among which are all that they have. False if the disk is full.
bool ReplaceStrokes(CNoteDoc& notes, const std::vector<TimedStroke>& all);

}  // namespace quorvex
