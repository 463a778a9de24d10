#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "core/files/file_lock.h"
#include "core/result.h"

namespace quorvex {

/// Permissions for files with passwords or testimony in a folder that others can read.
inline constexpr auto kOnlyOwner =
    std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

/// Writes a file whole or not at all: beside the target, flushed to the disk, then renamed over
/// it. On failure the old file stands untouched and nothing is left beside it. A symbolic link
/// keeps pointing to the file, and a write-protected file is refused. Without a `mode` the new file
/// has the permissions of the old one.
Result ReplaceFile(const std::filesystem::path& path, std::string_view content,
                   std::filesystem::perms mode = std::filesystem::perms::unknown);

/// As ReplaceFile, for content that comes in pieces, or from a library that writes a file by
/// itself: that one is given the path `temporary()`. Unless Commit succeeds, the old file stays.
class FileReplacement {
 public:
  explicit FileReplacement(const std::filesystem::path& path,
                           std::filesystem::perms mode = std::filesystem::perms::unknown);
  ~FileReplacement();
  FileReplacement(const FileReplacement&) = delete;
  FileReplacement& operator=(const FileReplacement&) = delete;

  const std::filesystem::path& temporary() const { return temporary_; }
  /// Adds a piece. False after a failure, which Commit then reports.
  bool Write(std::string_view piece);
  /// Waits until all pieces are on the disk. The old file still has its name.
  Result Flush();
  /// Flushes and puts the new file in the place of the old one.
  Result Commit();
  /// Gives up the new file, and leaves the old one. A failed Commit and the destructor do the same.
  void Discard();

 private:
  bool Fail(int error);
  Result Outcome() const;

  std::filesystem::path target_;
  std::filesystem::path temporary_;
  int descriptor_ = -1;
  int error_ = 0;
};

/// Reads the whole file. A missing or unreadable one is a failure, not an empty text.
Result ReadWholeFile(const std::filesystem::path& path, std::string& content);

/// Whether a file or folder that is there may not be changed by this user: it is protected, belongs
/// to somebody else or lies on a read-only medium.
bool IsReadOnly(const std::filesystem::path& path);

/// Copies a file over an existing target, whole or not at all, with the time of its last change.
/// Refuses to copy a file onto itself.
Result CopyFileWhole(const std::filesystem::path& source, const std::filesystem::path& target);
/// Makes an empty file unless it exists. Only those who may use the file `model` can use the new
/// one.
Result CreateCompanionFile(const std::filesystem::path& path, const std::filesystem::path& model);
/// Waits until a file and its name would outlast a power cut.
void FlushFile(const std::filesystem::path& path);
/// Deletes a file though it be read-only; false when it could not be deleted or was not there.
bool DeleteFileForced(const std::filesystem::path& path);
/// Makes a folder and those above it. A folder that is there already is no failure.
Result MakeDirectory(const std::filesystem::path& folder);

bool IsOnSameDisk(const std::filesystem::path& a, const std::filesystem::path& b);

/// The failure "PATH could not be WHAT: the disk is full.", worded by a value of errno.
Result FailureAt(const std::filesystem::path& path, std::string_view what, int error);

/// A folder for this user's temporary files, closed to others (mode 0700).
std::filesystem::path GetTempEnvironmentFolder();

/// Writes the newest of a file's ten last versions, NAME0 in `folder`; the earlier ones move on to
/// NAME1 to NAME9.
Result WriteAutoBackup(const std::filesystem::path& folder, std::string_view name,
                       std::string_view content, std::string_view header = {});

/// For tests: the function is asked before each step of the functions above ("write", "flush",
/// "rename", "copy", "delete") and may make it fail as a full disk would.
using FileFault = std::function<bool(std::string_view step, const std::filesystem::path& path)>;
void SetFileFault(FileFault fault);
/// For code that writes files by itself: asks the fault hook and sets errno as a full disk would.
bool FileStepFails(std::string_view step, const std::filesystem::path& path);

}  // namespace quorvex
