#pragma once

#include <string>

#include "commands.h"
#include "dialogs.h"
#include "menus.h"
#include "strings.h"

namespace resources {

/// The C++ tables that src/core/resources.cpp includes.
std::string MakeTables(const Commands& commands, const Strings& strings, const Menus& menus,
                       const Dialogs& dialogs);

}  // namespace resources
