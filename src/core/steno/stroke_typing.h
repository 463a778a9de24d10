#pragma once

#include "core/steno/steno.h"

namespace quorvex {

/// Presses the key that a typed character names in a stroke. Keys are looked for behind those that
/// are down already, and from `first_key` on (a place in the key order). Returns false when no key
/// was added.
bool TypeIntoStroke(StenoKeys& keys, char typed, LayoutId layout, int first_key = 0);

}  // namespace quorvex
