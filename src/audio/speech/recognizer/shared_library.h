#pragma once

#include <dlfcn.h>

namespace quorvex {

/// A library that only those pay for who dictate. Once opened, it stays to the program's end.
class SharedLibrary {
 public:
  explicit SharedLibrary(const char* name) : handle_(dlopen(name, RTLD_NOW | RTLD_LOCAL)) {}

  /// Also among the libraries that this one needs.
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
