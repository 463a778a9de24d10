#pragma once

#include <span>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// A steno keyboard. The character at index k of `letters` names the key of bit k + 2; a blank
/// stands for a key that no machine has.
struct StenoLayout {
  LayoutId id;
  int columns;  ///< number of keys on the paper tape; others only show in compact text
  std::string_view letters;
  std::string_view numbers;  ///< the names of the same keys while the number bar is down
  int first_centre;          ///< first of the keys that make a "-" between the two sides needless
  int last_centre;           ///< the last of these keys
};

/// All layouts in the table. The first one is the standard layout, whose keys also count for ids
/// that aren't in the table.
std::span<const StenoLayout> StenoLayouts();

}  // namespace quorvex
