#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CEngDoc;

/// Which strokes belong to sittings at the beginning of the notes whose text was deleted. Whoever
/// takes a copy of yesterday's job for today's keeps its title page and speakers, but also has its
/// notes. Empty when there are none, or no later sitting has its text.
std::vector<bool> FindDeletedSittings(const CEngDoc& transcript,
                                      const std::vector<TimedStroke>& notes);

}  // namespace quorvex
