#pragma once

#include <filesystem>

namespace quorvex {

/// Keeps everybody else, also other programs and other users of a shared folder, from locking a
/// file. Released when it dies or the process does. Works for files that are replaced whole or
/// don't exist yet, since the lock lies beside the file.
class FileLock {
 public:
  FileLock() = default;
  /// No lock when somebody has it already or when the folder can't be written to.
  static FileLock TryLock(const std::filesystem::path& path);
  FileLock(FileLock&& other) noexcept;
  FileLock& operator=(FileLock&& other) noexcept;
  ~FileLock();

  explicit operator bool() const { return descriptor_ >= 0; }

 private:
  std::filesystem::path lock_path_;
  int descriptor_ = -1;
};

}  // namespace quorvex
