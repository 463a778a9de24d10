#include "jobs/files/file_steps.h"

#include <boost/regex.hpp>
#include <cerrno>
#include <cstdio>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::pair<std::uint64_t, fs::file_time_type> GetStamp(const fs::path& file) {
  std::error_code error;
  return {GetFileSize(file), fs::last_write_time(file, error)};
}

Result CopyAndDelete(const fs::path& source, const fs::path& target, const ByteWatch& watch) {
  const auto before = GetStamp(source);
  if (Result copied = CopyFileWatched(source, target, watch); !copied) return copied;
  if (GetStamp(source) != before) {
    return Result::Failure(PathText(source) + " was not moved: it is still being written.");
  }
  return DeleteFileForced(source) ? Result::Ok() : FailureAt(source, "removed", errno);
}

}  // namespace

std::uint64_t GetFileSize(const fs::path& file) {
  std::error_code error;
  const std::uintmax_t size = fs::file_size(file, error);
  return error ? 0 : size;
}

void RemoveAbandonedCopies(const fs::path& folder) {
  // Another computer may be writing into the same folder.
  constexpr std::chrono::hours kAbandonedAfter{1};
  const std::time_t long_ago =
      std::chrono::system_clock::to_time_t(Clock::Get().Now() - kAbandonedAfter);
  static const boost::regex kCopyName(R"(\.~\d+-\d+\.tmp)");
  for (const fs::path& file : FindFiles(folder, ".~*.tmp")) {
    struct stat status {};
    if (boost::regex_match(file.filename().native(), kCopyName) &&
        stat(file.c_str(), &status) == 0 && status.st_ctime < long_ago) {
      DeleteFileForced(file);
    }
  }
}

Result RenameWithoutReplacing(const fs::path& from, const fs::path& to) {
  if (FileStepFails("rename", from)) return FailureAt(from, "renamed", errno);
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) {
    return Result::Ok();
  }
  int error = errno;
  // Network disks may not know the flag.
  if (error == EINVAL || error == ENOSYS) {
    if (!PathExists(to) && std::rename(from.c_str(), to.c_str()) == 0) return Result::Ok();
    error = PathExists(to) ? EEXIST : errno;
  }
  if (error != EEXIST) return FailureAt(from, "renamed", error);
  return Result::Failure(PathText(from) + " could not be renamed: " + PathText(to.filename()) +
                         " already exists.");
}

Result MoveFileWhole(const fs::path& source, const fs::path& target, const ByteWatch& watch) {
  if (IsSameFile(source, target)) {
    return Result::Failure(PathText(source) + " can't be moved onto itself.");
  }
  if (IsReadOnly(target)) return FailureAt(target, "replaced", EROFS);
  // A link that is moved may lead nowhere from its new place.
  if (std::error_code error; fs::is_symlink(source, error)) {
    return CopyAndDelete(source, target, watch);
  }
  const std::uint64_t size = GetFileSize(source);
  if (FileStepFails("rename", source) ||
      std::rename(source.c_str(), FollowLinks(target).c_str()) != 0) {
    return errno == EXDEV ? CopyAndDelete(source, target, watch)
                          : FailureAt(source, "moved", errno);
  }
  FlushFile(target);
  if (watch) watch(size);
  return Result::Ok();
}

}  // namespace quorvex
