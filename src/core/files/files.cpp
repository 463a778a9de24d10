#include "core/files/files.h"

#include <atomic>
#include <cerrno>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/watched_copy.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

FileFault file_fault;

std::string ErrorText(int error) {
  switch (error) {
    case ENOSPC:
    case EDQUOT:
      return "the disk is full";
    case EACCES:
    case EPERM:
      return "you have no permission for it";
    case EROFS:
      return "it is write-protected";
    case ENOENT:
      return "there is no such file or folder";
    default:
      return Utf8ToNarrow(std::generic_category().message(error));
  }
}

fs::path FolderOf(const fs::path& file) {
  return file.has_parent_path() ? file.parent_path() : fs::path(".");
}

/// Waits until a file's content, or the names in a folder, are on the disk. Some network disks
/// can't do this; the file is whole all the same, so nobody is told.
void FlushToDisk(const fs::path& path) {
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

class OpenFile {
 public:
  explicit OpenFile(const fs::path& path) : descriptor_(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {}
  ~OpenFile() {
    if (descriptor_ >= 0) close(descriptor_);
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  explicit operator bool() const { return descriptor_ >= 0; }
  struct stat Status() const {
    struct stat status {};
    fstat(descriptor_, &status);
    return status;
  }
  /// Returns the number of bytes read, 0 at the end of the file, or less than 0 on failure.
  ssize_t Read(char* to, std::size_t size) const {
    ssize_t count;
    do {
      count = read(descriptor_, to, size);
    } while (count < 0 && errno == EINTR);
    return count;
  }

 private:
  int descriptor_;
};

}  // namespace

Result FailureAt(const fs::path& path, std::string_view what, int error) {
  return Result::Failure(PathText(path) + " could not be " + std::string(what) + ": " +
                         ErrorText(error) + ".");
}

FileReplacement::FileReplacement(const fs::path& path, fs::perms mode)
    : target_(FollowLinks(path)) {
  struct stat old {};
  const bool replaces = stat(target_.c_str(), &old) == 0;
  if (replaces && !S_ISREG(old.st_mode)) {
    Fail(S_ISDIR(old.st_mode) ? EISDIR : EINVAL);
    return;
  }
  // A rename would replace a write-protected file without asking, so it is refused here.
  if (replaces && IsReadOnly(target_)) {
    Fail(EROFS);
    return;
  }
  static std::atomic<unsigned> counter = 0;
  do {
    temporary_ = FolderOf(target_) /
                 (".~" + std::to_string(getpid()) + '-' + std::to_string(counter++) + ".tmp");
    descriptor_ = open(temporary_.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC,
                       mode == fs::perms::unknown && !replaces ? 0666 : 0600);
  } while (descriptor_ < 0 && errno == EEXIST);
  if (descriptor_ < 0) {
    Fail(errno);
    return;
  }
  if (replaces && fchown(descriptor_, old.st_uid, old.st_gid) != 0) {
    (void)!fchown(descriptor_, -1, old.st_gid);
  }
  if (mode != fs::perms::unknown) {
    fchmod(descriptor_, static_cast<mode_t>(mode));
  } else if (replaces) {
    fchmod(descriptor_, old.st_mode & 07777);
  }
}

FileReplacement::~FileReplacement() { Discard(); }

void FileReplacement::Discard() {
  if (descriptor_ < 0) return;
  close(std::exchange(descriptor_, -1));
  unlink(temporary_.c_str());
}

bool FileReplacement::Fail(int error) {
  if (error_ == 0) error_ = error;
  return false;
}

Result FileReplacement::Outcome() const {
  return error_ == 0 ? Result::Ok() : FailureAt(target_, "saved", error_);
}

bool FileReplacement::Write(std::string_view piece) {
  if (error_ != 0) return false;
  if (FileStepFails("write", target_)) return Fail(errno);
  while (!piece.empty()) {
    const ssize_t written = write(descriptor_, piece.data(), piece.size());
    if (written < 0 && errno != EINTR) return Fail(errno);
    if (written > 0) piece.remove_prefix(written);
  }
  return true;
}

Result FileReplacement::Flush() {
  if (error_ == 0 && (FileStepFails("flush", target_) || fsync(descriptor_) != 0)) Fail(errno);
  return Outcome();
}

Result FileReplacement::Commit() {
  if (!Flush() || FileStepFails("rename", target_) ||
      rename(temporary_.c_str(), target_.c_str()) != 0) {
    Fail(errno);
    Discard();
    return Outcome();
  }
  close(std::exchange(descriptor_, -1));
  FlushToDisk(FolderOf(target_));
  return Result::Ok();
}

Result ReplaceFile(const fs::path& path, std::string_view content, fs::perms mode) {
  FileReplacement replacement(path, mode);
  replacement.Write(content);
  return replacement.Commit();
}

Result ReadWholeFile(const fs::path& path, std::string& content) {
  content.clear();
  const OpenFile file(path);
  if (!file) return FailureAt(path, "read", errno);
  // One byte more than the file's size shows whether it has grown since.
  content.resize(file.Status().st_size + 1);
  std::size_t size = 0;
  for (;;) {
    if (size == content.size()) content.resize(size * 2);
    const ssize_t count = file.Read(content.data() + size, content.size() - size);
    if (count < 0) {
      const int error = errno;
      content.clear();
      return FailureAt(path, "read", error);
    }
    if (count == 0) break;
    size += count;
  }
  content.resize(size);
  return Result::Ok();
}

bool IsReadOnly(const fs::path& path) {
  struct stat status {};
  // The permissions are looked at, too: to an administrator access() allows everything.
  return stat(path.c_str(), &status) == 0 &&
         ((status.st_mode & 0222) == 0 || access(path.c_str(), W_OK) != 0);
}

Result CopyFileWhole(const fs::path& source, const fs::path& target) {
  return CopyFileWatched(source, target, {});
}

Result CopyFileWatched(const fs::path& source, const fs::path& target, const ByteWatch& watch) {
  if (std::error_code error; fs::equivalent(source, target, error)) {
    return Result::Failure(PathText(source) + " can't be copied onto itself.");
  }
  const OpenFile file(source);
  if (!file || FileStepFails("copy", source)) return FailureAt(source, "copied", errno);
  FileReplacement copy(target);
  std::string piece(1 << 20, '\0');
  for (;;) {
    const ssize_t count = file.Read(piece.data(), piece.size());
    if (count < 0) return FailureAt(source, "copied", errno);
    if (count == 0 || !copy.Write({piece.data(), static_cast<std::size_t>(count)})) break;
    if (watch && !watch(static_cast<std::size_t>(count))) return GivenUp();
  }
  const struct stat status = file.Status();
  const struct timespec times[] = {status.st_atim, status.st_mtim};
  utimensat(AT_FDCWD, copy.temporary().c_str(), times, 0);
  return copy.Commit();
}

Result CreateCompanionFile(const fs::path& path, const fs::path& model) {
  struct stat like {};
  const bool has_model = stat(model.c_str(), &like) == 0;
  const int descriptor =
      open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, has_model ? 0600 : 0666);
  if (descriptor < 0) return errno == EEXIST ? Result::Ok() : FailureAt(path, "created", errno);
  if (has_model) {
    if (fchown(descriptor, like.st_uid, like.st_gid) != 0) {
      (void)!fchown(descriptor, -1, like.st_gid);
    }
    fchmod(descriptor, (like.st_mode & 0666) | 0600);
  }
  close(descriptor);
  return Result::Ok();
}

void FlushFile(const fs::path& path) {
  FlushToDisk(path);
  FlushToDisk(FolderOf(path));
}

bool DeleteFileForced(const fs::path& path) {
  return !FileStepFails("delete", path) && unlink(path.c_str()) == 0;
}

Result MakeDirectory(const fs::path& folder) {
  std::error_code error;
  fs::create_directories(folder, error);
  return error ? FailureAt(folder, "created", error.value()) : Result::Ok();
}

fs::path GetTempEnvironmentFolder() {
  std::error_code error;
  const fs::path system = fs::temp_directory_path(error);
  const fs::path folder =
      (error ? fs::path("/tmp") : system) / ("quorvex-" + std::to_string(geteuid()));
  mkdir(folder.c_str(), 0700);
  struct stat status {};
  if (lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) &&
      status.st_uid == geteuid() && (status.st_mode & 077) == 0) {
    return folder;
  }
  // Somebody else owns a folder of this name: make one whose name nobody could foresee.
  static const fs::path own = [&folder] {
    std::string name = folder.native() + "-XXXXXX";
    return fs::path(mkdtemp(name.data()) != nullptr ? name : "");
  }();
  return own;
}

Result WriteAutoBackup(const fs::path& folder, std::string_view name, std::string_view content,
                       std::string_view header) {
  const auto version = [&](int age) {
    return folder / (NameFromText(name) + static_cast<char>('0' + age));
  };
  FileReplacement newest(version(0));
  newest.Write(header);
  newest.Write(content);
  // The earlier versions are only renamed once the new one is safely on the disk.
  if (const Result written = newest.Flush(); !written) return written;
  std::error_code ignored;
  for (int age = 8; age >= 0; --age) fs::rename(version(age), version(age + 1), ignored);
  return newest.Commit();
}

bool IsOnSameDisk(const fs::path& a, const fs::path& b) {
  struct stat first {};
  struct stat second {};
  return stat(a.c_str(), &first) == 0 && stat(b.c_str(), &second) == 0 &&
         first.st_dev == second.st_dev;
}

void SetFileFault(FileFault fault) { file_fault = std::move(fault); }

bool FileStepFails(std::string_view step, const fs::path& path) {
  if (!file_fault || !file_fault(step, path)) return false;
  errno = ENOSPC;
  return true;
}

}  // namespace quorvex
