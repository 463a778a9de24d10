#pragma once

#include <vector>

namespace quorvex {

/// The commands that keys, macros and toolbars can have, in the order of the main menu, with a 0
/// for each separator and before each submenu. The variables of macros come last.
const std::vector<int>& AssignableCommands();

bool IsMacroVariable(int command);

}  // namespace quorvex
