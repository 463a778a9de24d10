#pragma once

#include <string>
#include <utility>
#include <vector>

namespace quorvex {

/// What a long task has found, such as the words it couldn't read.
struct Findings {
  void Add(std::u16string what) { all.push_back(std::move(what)); }
  /// The first few, each on a line of its own. There may be thousands, and a message has little
  /// room.
  std::u16string FirstLines() const;

  static constexpr std::size_t kMostNamed = 5;

  std::vector<std::u16string> all;
};

}  // namespace quorvex
