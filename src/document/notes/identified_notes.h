#pragma once

#include <string>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// By what a transcript knows the strokes of its notes: rules of misstrokes may have changed them.
/// See `IdentifyStroke`.
std::vector<std::string> IdentifyNotes(std::vector<TimedStroke> notes);

}  // namespace quorvex
