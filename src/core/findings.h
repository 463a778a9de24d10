#pragma once

#include <string>
#include <utility>
#include <vector>

namespace quorvex {

/// What a long task has found, such as the words it couldn't read.
struct Findings {
  void Add(std::u16string what) { all.push_back(std::move(what)); }

  std::vector<std::u16string> all;
};

}  // namespace quorvex
