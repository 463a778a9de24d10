#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// Where strokes of a job stand in a machine's file, each in one place of its own.
struct StrokePlaces {
  std::vector<int> known;  ///< in the order of the job
  /// A few strokes that the job has between others which it has missed. The file keeps no times,
  /// and has strokes like them, but another machine may have written them.
  std::vector<int> doubtful;
  std::vector<int> of_job;  ///< for each stroke of the job; -1 when it isn't in the file
};

/// Strokes that the file lacks are left out, as are short phrases that others may have said.
StrokePlaces FindPlaces(const std::vector<TimedStroke>& job, const std::vector<TimedStroke>& file);

}  // namespace quorvex
