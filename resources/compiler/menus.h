#pragma once

#include <map>
#include <string>
#include <vector>

#include "commands.h"
#include "source.h"

namespace resources {

struct MenuItem {
  enum class Kind { kCommand, kSeparator, kSubmenu, kList };

  Kind kind = Kind::kCommand;
  int command = 0;
  std::string text;
  std::vector<MenuItem> items;
};

struct Menu {
  Place place;
  std::string text;
  std::vector<MenuItem> items;
};

using Menus = std::map<int, Menu>;

Menus ReadMenus(const std::filesystem::path& file, const Commands& commands, Faults& faults);

}  // namespace resources
