#pragma once

#include <utility>

#include <unistd.h>

namespace quorvex {

/// An open file, as `open` returns it, which is closed with this object. Below zero there is none.
class Descriptor {
 public:
  Descriptor() = default;
  explicit Descriptor(int descriptor) : descriptor_(descriptor) {}
  ~Descriptor() { Close(); }
  Descriptor(const Descriptor&) = delete;
  Descriptor& operator=(const Descriptor&) = delete;

  /// Takes over an open file in place of its own.
  void Reset(int descriptor) {
    Close();
    descriptor_ = descriptor;
  }
  void Close() {
    if (IsOpen()) close(std::exchange(descriptor_, -1));
  }
  bool IsOpen() const { return descriptor_ >= 0; }
  int get() const { return descriptor_; }

 private:
  int descriptor_ = -1;
};

}  // namespace quorvex
