#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace quorvex {

/// Remembers what was sent last, for the case that a connection breaks before it has arrived.
class SentBytes {
 public:
  void Add(std::string_view bytes) {
    bytes_ += bytes;
    if (bytes_.size() > 2 * kKept) bytes_.erase(0, bytes_.size() - kKept);
  }
  /// The last `count` bytes; the others have arrived.
  std::string TakeLast(std::size_t count) {
    if (count < bytes_.size()) bytes_.erase(0, bytes_.size() - count);
    std::string last;
    last.swap(bytes_);
    return last;
  }

 private:
  static constexpr std::size_t kKept = 4 << 20;  ///< more than systems hold for a connection

  std::string bytes_;
};

}  // namespace quorvex
