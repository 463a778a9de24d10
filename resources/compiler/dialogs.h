#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "source.h"

namespace resources {

/// Of a control that no code asks for.
inline constexpr int kNoId = -1;

struct Control {
  Place place;
  std::string kind;  ///< as in the file: "edit"
  int id = kNoId;
  std::string symbol;
  std::string caption;
  std::vector<std::pair<std::string, std::string>> options;
  int depth = 0;  ///< how many controls it stands in, as the indent shows
};

struct Dialog {
  std::string subject;
  std::string symbol;
  std::string caption;
  std::vector<Control> controls;
  bool is_page = false;
};

using Dialogs = std::map<int, Dialog>;

/// Reads the subjects' files. `icons` is the folder in which every icon named must lie.
Dialogs ReadDialogs(const std::filesystem::path& folder, const std::filesystem::path& icons,
                    Faults& faults);

}  // namespace resources
