#pragma once

#include <map>
#include <string>

#include "dialogs.h"
#include "menus.h"
#include "strings.h"

namespace resources {

/// The guide that Help opens, as names of files with their contents: a page for each line of
/// contents.txt, and topics.txt, which says what page belongs to a dialog or message.
///
/// In a page, "@OpenText@" becomes that command's way through the menus with its key, and "@keys@"
/// the table of all keys. So the guide follows the menus, and a command that is gone is a fault.
std::map<std::string, std::string> MakeGuide(const std::filesystem::path& folder,
                                             const Commands& commands, const Strings& strings,
                                             const Menus& menus, const Dialogs& dialogs,
                                             Faults& faults);

}  // namespace resources
