#pragma once

#include <dlfcn.h>

namespace quorvex {

/// A library that is loaded only for those who dictate. Once opened, it stays until the program
/// ends.
class SharedLibrary {
 public:
  explicit SharedLibrary(const char* name) : handle_(dlopen(name, RTLD_NOW | RTLD_LOCAL)) {}

  /// A function of the library or of those that it needs; null when there is none.
  template <class Function>
  Function* Find(const char* name) {
    void* const found = handle_ ? dlsym(handle_, name) : nullptr;
    is_whole_ &= found != nullptr;
    return reinterpret_cast<Function*>(found);
  }
  /// Whether everything that was asked for is there.
  bool IsWhole() const { return is_whole_; }

 private:
  void* const handle_;
  bool is_whole_ = true;
};

}  // namespace quorvex
