#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

struct RepeatedStrokes {
  int first = 0;
  int count = 0;
  int end() const { return first + count; }
};

/// Looks in `added` for the strokes with which `before` ends: a machine's whole day may be added to
/// notes that have its morning.
RepeatedStrokes FindRepeatedStrokes(const std::vector<TimedStroke>& before,
                                    const std::vector<TimedStroke>& added);

}  // namespace quorvex
