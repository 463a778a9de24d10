#pragma once

#include <string>

#include "core/steno/steno.h"

namespace quorvex {

/// A run of strokes and the keyboard for which it is meant.
struct StenoOutline {
  LayoutId layout = kStandardLayout;
  std::string keys;  ///< six bytes for each stroke

  bool operator==(const StenoOutline&) const = default;
};

/// How many strokes the user is asked to enter.
enum class StrokesWanted { kAny, kOne };

}  // namespace quorvex
