#pragma once

#include <string>
#include <vector>

#include "core/text/strings.h"

namespace quorvex {

/// A line for each name, but no more than a message has room for.
inline std::string ListNames(std::vector<std::string> names) {
  constexpr std::size_t kMostNames = 10;
  if (names.size() > kMostNames) {
    names.resize(kMostNames);
    names.push_back("...");
  }
  return JoinStrings(names, '\n');
}

}  // namespace quorvex
