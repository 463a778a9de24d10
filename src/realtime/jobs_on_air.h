#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CEngDoc;

// Viewers that stay connected keep the lines of every job of the day, and know all of them by their
// time. So this computer remembers from when on they were given which job: nobody else can tell
// when one that goes on was interrupted by another.

/// To be called when a job begins to go out, or goes on.
void NoteJobOnAir(const CEngDoc& document);

/// Times of today, in milliseconds of the day.
struct TimesOnAir {
  std::optional<int> begin;                    ///< from when on viewers were given the job
  std::vector<std::pair<int, int>> of_others;  ///< when they were given others: from, to
};
TimesOnAir FindTimesOnAir(const CEngDoc& document);

/// Whether viewers have lines of another job that are later than this.
bool WasOtherJobOnAirSince(const CEngDoc& document, StrokeTime time);

}  // namespace quorvex
