#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "source.h"

namespace resources {

struct Control {
  std::string kind;  ///< as in the file: "edit"
  int id = 0;
  std::string caption;
  std::vector<std::pair<std::string, std::string>> options;
  int depth = 0;  ///< how many controls it stands in, as the indent shows
};

struct Dialog {
  Place place;
  std::string caption;
  std::vector<Control> controls;
};

using Dialogs = std::map<int, Dialog>;

Dialogs ReadDialogs(const std::filesystem::path& file, Faults& faults);

}  // namespace resources
