#pragma once

#include <span>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CNoteDoc;

// A machine's file may hold the whole day, and days before it. The job has heard some of it live or
// has got it from the machine before, in whatever order.

/// Asks which strokes of a machine's file are to be left out when a job gets it: those that the job
/// has already, each as often as it has them, and those of before the job. Empty: none.
std::vector<bool> AskWhatToLeaveOut(const std::vector<TimedStroke>& job,
                                    const std::vector<TimedStroke>& file);

/// The strokes that are left. No outline goes on over a gap.
std::vector<TimedStroke> LeaveOut(const std::vector<bool>& left_out,
                                  const std::vector<TimedStroke>& strokes);

/// Does both and adds them to the notes of a job, which stay as they are until the user has
/// answered. When the file has nothing of the job, asks whether it belongs there at all, unless the
/// user has chosen it for this job.
void AddStoredStrokes(CNoteDoc& notes, std::vector<TimedStroke> strokes, bool are_chosen = false);

/// Makes of noted strokes what the translator takes: those that were written live have been changed
/// by the rules of misstrokes already.
void ApplyRules(std::span<TimedStroke> strokes);

}  // namespace quorvex
