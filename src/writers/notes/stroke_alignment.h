#pragma once

#include <functional>
#include <limits>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// Strokes of a job that follow each other, and the strokes of a machine's file among which they
/// must be: those between the two indices.
struct Stretch {
  int first;
  int end;
  int behind;
  int before;
};

inline constexpr float kOtherStroke = std::numeric_limits<float>::infinity();
/// What speaks against a stroke of the job being that one of the file: 0 for nothing.
using StrokeDoubt = std::function<float(int in_job, int in_file)>;

/// Places each stroke of a stretch in the file, with as few gaps as possible. Missed strokes took
/// their time, so a gap is where the job has a pause of that length, or begins another sitting.
/// Empty when the file lacks any of the strokes.
std::vector<int> AlignStrokes(const std::vector<TimedStroke>& job, const Stretch& stretch,
                              const StrokeDoubt& doubt);

/// Whether there's a break in the job before the stroke with this index.
bool IsBreak(const std::vector<TimedStroke>& job, int index);

/// Whether so many strokes can have been written in the pause before this one.
bool HasTimeFor(const std::vector<TimedStroke>& job, int index, int strokes);

}  // namespace quorvex
