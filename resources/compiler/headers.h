#pragma once

#include <string>

#include "commands.h"
#include "dialogs.h"
#include "strings.h"

namespace resources {

// The headers by which code names resources. They hold names and numbers alone, so that a changed
// text rebuilds none of the code that includes them.

std::string MakeCommandIds(const Commands& commands);
std::string MakeStringIds(const Strings& strings, const std::string& subject);
std::string MakeDialogIds(const Dialogs& dialogs, const std::string& subject);

}  // namespace resources
