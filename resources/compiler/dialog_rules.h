#pragma once

#include "dialogs.h"

namespace resources {

/// Complains of all that the kit would pass over in silence: kinds, options and values that there
/// aren't, controls in places where they can't stand, one mnemonic for two controls.
void CheckDialog(const Dialog& dialog, const std::filesystem::path& icons, Faults& faults);

}  // namespace resources
