#pragma once

#include "core/steno/steno.h"

namespace quorvex {

/// Presses the keys that a typed character names, the next free ones from `first_key` on (a place
/// in the key order). Returns false when the stroke stays as it was.
bool TypeIntoStroke(StenoKeys& keys, char typed, LayoutId layout, int first_key = 0);

}  // namespace quorvex
