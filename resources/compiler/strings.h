#pragma once

#include <map>
#include <string>

#include "commands.h"
#include "source.h"

namespace resources {

struct String {
  Place place;
  std::string text;
};

using Strings = std::map<int, String>;

/// Reads strings.txt and adds the text of every command: its prompt, a line feed and its name.
Strings ReadStrings(const std::filesystem::path& file, const Commands& commands, Faults& faults);

}  // namespace resources
