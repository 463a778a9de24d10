#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "core/post.h"

namespace quorvex {

/// Does the work of the program's event loop until `happened` is true. Returns false after `limit`.
inline bool PumpUntil(const std::function<bool()>& happened,
                      std::chrono::milliseconds limit = std::chrono::seconds(20)) {
  const auto end = std::chrono::steady_clock::now() + limit;
  while (!happened()) {
    if (std::chrono::steady_clock::now() > end) return false;
    if (Post::Get().Run() == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}

inline void PumpFor(std::chrono::milliseconds time) {
  PumpUntil([] { return false; }, time);
}

}  // namespace quorvex
