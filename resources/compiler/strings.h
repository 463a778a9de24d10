#pragma once

#include <map>
#include <string>

#include "commands.h"
#include "source.h"

namespace resources {

struct String {
  std::string subject;  ///< empty, as the symbol, for the text of a command
  std::string symbol;
  std::string text;
};

using Strings = std::map<int, String>;

/// Reads the subjects' files and adds the text of every command: its prompt, a line feed and its
/// name.
Strings ReadStrings(const std::filesystem::path& folder, const Commands& commands, Faults& faults);

}  // namespace resources
