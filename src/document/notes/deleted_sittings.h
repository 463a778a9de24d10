#pragma once

#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CEngDoc;

/// Which strokes belong to sittings whose text was deleted. Whoever takes a copy of yesterday's job
/// for today's keeps its title page and speakers, but also has its notes; so has whoever cuts the
/// afternoon out into a job of its own. Empty when no sitting has its text.
std::vector<bool> FindDeletedSittings(const CEngDoc& transcript,
                                      const std::vector<TimedStroke>& notes);

}  // namespace quorvex
