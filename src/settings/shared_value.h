#pragma once

#include <atomic>

namespace quorvex {

/// A setting that threads read while the user may change it. Used like the plain value.
template <class T>
class SharedValue {
 public:
  using Value = T;

  SharedValue(T value = {}) : value_(value) {}
  SharedValue(const SharedValue& other) : value_(other.Get()) {}
  SharedValue& operator=(const SharedValue& other) { return *this = other.Get(); }
  SharedValue& operator=(T value) {
    value_.store(value, std::memory_order_relaxed);
    return *this;
  }

  T Get() const { return value_.load(std::memory_order_relaxed); }
  operator T() const { return Get(); }

 private:
  std::atomic<T> value_;
};

}  // namespace quorvex
