#pragma once

#include <map>
#include <string>
#include <vector>

#include "key_text.h"
#include "source.h"

namespace resources {

struct Command {
  Place place;
  std::string symbol;  ///< what code and menus call it
  std::vector<Key> keys;
  std::string keys_text;  ///< as the file has them
  std::vector<Key> letter_keys;
  std::string letters;  ///< the same as text
  std::string icon;
  std::string menu_text;
  std::string name;
  std::string prompt;
};

using Commands = std::map<int, Command>;

/// Reads commands.txt. `icons` is the folder in which every icon named must lie.
Commands ReadCommands(const std::filesystem::path& file, const std::filesystem::path& icons,
                      Faults& faults);

}  // namespace resources
