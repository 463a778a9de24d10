#include "core/files/file_lock.h"

#include <cerrno>
#include <thread>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace quorvex {
namespace {

/// Whether the open lock file still has its name. Its last holder may have deleted it after we had
/// opened and before we had locked it.
bool IsStillThere(int descriptor, const std::filesystem::path& path) {
  struct stat opened {
  }, named{};
  return fstat(descriptor, &opened) == 0 && stat(path.c_str(), &named) == 0 &&
         opened.st_ino == named.st_ino && opened.st_dev == named.st_dev;
}

/// Opens the lock file, for reading alone when another user has made it and we may not write to it:
/// that is enough for a lock.
int OpenLockFile(const std::filesystem::path& path) {
  const int descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
  if (descriptor >= 0 || errno != EACCES) return descriptor;
  const int for_reading = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  errno = EACCES;
  return for_reading;
}

std::filesystem::path LockPathFor(const std::filesystem::path& path) {
  std::error_code error;
  std::filesystem::path file = std::filesystem::weakly_canonical(path, error);
  if (error) file = path;
  // A very long name leaves no room for ".lock" and is cut. Two such files may then share a lock.
  constexpr std::size_t kRoom = 249;
  return file.parent_path() / ("." + file.filename().native().substr(0, kRoom) + ".lock");
}

}  // namespace

FileLock FileLock::TryLock(const std::filesystem::path& path) {
  FileLock lock;
  lock.lock_path_ = LockPathFor(path);
  for (;;) {
    const int descriptor = OpenLockFile(lock.lock_path_);
    if (descriptor < 0) {
      lock.error_ = errno;
      return lock;
    }
    // On a disk that knows no locks this fails with another error, and everybody may go on working.
    if (flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
      close(descriptor);
      lock.error_ = EWOULDBLOCK;
      return lock;
    }
    if (IsStillThere(descriptor, lock.lock_path_)) {
      lock.descriptor_ = descriptor;
      return lock;
    }
    close(descriptor);
  }
}

FileLock FileLock::WaitFor(const std::filesystem::path& path, std::chrono::milliseconds patience) {
  constexpr std::chrono::milliseconds kPause{2};
  for (;; patience -= kPause) {
    FileLock lock = TryLock(path);
    if (!lock.IsBusy() || patience < kPause) return lock;
    std::this_thread::sleep_for(kPause);
  }
}

bool FileLock::IsInPlace() const {
  return descriptor_ >= 0 && IsStillThere(descriptor_, lock_path_);
}

bool FileLock::IsBusy() const { return error_ == EWOULDBLOCK; }

FileLock::FileLock(FileLock&& other) noexcept
    : lock_path_(std::move(other.lock_path_)),
      descriptor_(std::exchange(other.descriptor_, -1)),
      error_(other.error_) {}

FileLock& FileLock::operator=(FileLock&& other) noexcept {
  std::swap(lock_path_, other.lock_path_);
  std::swap(descriptor_, other.descriptor_);
  std::swap(error_, other.error_);
  return *this;
}

FileLock::~FileLock() {
  if (descriptor_ < 0) return;
  unlink(lock_path_.c_str());
  close(descriptor_);
}

}  // namespace quorvex
