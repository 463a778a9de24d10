#pragma once

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

namespace quorvex {

/// What a long task has found, such as the words it couldn't read: how many, and the first few of
/// them to show the user.
struct Findings {
  void Add(std::u16string what) {
    constexpr std::size_t kFew = 5;
    if (count++ < kFew) first.push_back(std::move(what));
  }

  std::size_t count = 0;
  std::vector<std::u16string> first;
};

}  // namespace quorvex
