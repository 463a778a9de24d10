#pragma once

#include <chrono>
#include <filesystem>

namespace quorvex {

/// Locks a file against other programs and against other users of a shared folder, as long as they
/// ask for the lock too. The lock ends with this object or with the process. It is a file of its
/// own beside the locked one, so it also works for files that are replaced whole or don't exist
/// yet.
class FileLock {
 public:
  FileLock() = default;
  /// Returns without a lock when somebody else has it, or when the folder can't be written to.
  static FileLock TryLock(const std::filesystem::path& path);
  /// Waits while somebody else has the lock. Gives up at once when the folder can't be written to.
  static FileLock WaitFor(const std::filesystem::path& path, std::chrono::milliseconds patience);
  FileLock(FileLock&& other) noexcept;
  FileLock& operator=(FileLock&& other) noexcept;
  ~FileLock();

  explicit operator bool() const { return descriptor_ >= 0; }
  /// Whether the lock is held, and its file is still where it was made.
  bool IsInPlace() const;
  /// Why there is no lock: IsBusy when somebody else has it, otherwise error() is the value of
  /// errno.
  bool IsBusy() const;
  int error() const { return error_; }

 private:
  std::filesystem::path lock_path_;
  int descriptor_ = -1;
  int error_ = 0;
};

}  // namespace quorvex
