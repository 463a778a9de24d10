#pragma once

#include <span>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// The keys of a steno keyboard. Character k of a row names the key of bit k + 2; a blank is a key
/// that no machine has.
struct StenoLayout {
  LayoutId id;
  int columns;  ///< keys on paper tape; letters beyond them show in compact text only
  std::string_view letters;
  std::string_view numbers;  ///< the same keys with the number bar down
  int first_centre;          ///< one of the keys from here..
  int last_centre;           ///< ..to here takes the place of the "-" between the banks
};

/// The table itself; a layout that isn't in it has the keys of the standard one, which comes first.
std::span<const StenoLayout> StenoLayouts();

}  // namespace quorvex
