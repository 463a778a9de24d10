#pragma once

#include <chrono>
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
  /// Waits for somebody who has it, but not for a folder that can't be written to.
  static FileLock WaitFor(const std::filesystem::path& path, std::chrono::milliseconds patience);
  FileLock(FileLock&& other) noexcept;
  FileLock& operator=(FileLock&& other) noexcept;
  ~FileLock();

  explicit operator bool() const { return descriptor_ >= 0; }
  /// Why there is no lock: somebody else has it, or else this value of errno.
  bool IsBusy() const;
  int error() const { return error_; }

 private:
  std::filesystem::path lock_path_;
  int descriptor_ = -1;
  int error_ = 0;
};

}  // namespace quorvex
