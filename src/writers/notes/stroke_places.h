#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// Finds out where strokes of a job stand in a machine's file, each in one place of its own. Those
/// that the file lacks are left out, as are short phrases that others may have said.
std::vector<int> FindPlaces(const std::vector<TimedStroke>& job,
                            const std::vector<TimedStroke>& file);

}  // namespace quorvex
