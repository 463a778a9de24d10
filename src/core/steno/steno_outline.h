#pragma once

#include <string>

#include "core/steno/steno.h"

namespace quorvex {

/// A run of strokes with the keyboard it is meant for.
struct StenoOutline {
  LayoutId layout = kStandardLayout;
  std::string keys;  ///< six bytes a stroke, as in a dictionary key

  bool operator==(const StenoOutline&) const = default;
};

/// What the user is asked to enter.
enum class StrokesWanted { kAny, kOne };

}  // namespace quorvex
