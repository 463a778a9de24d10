#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <iosfwd>
#include <vector>

#include "core/files/watched_copy.h"
#include "jobs/files/file_engine.h"

namespace quorvex {

class WatchedWork;

/// The bytes that a folder's disk still takes. Called from any thread.
using FreeSpace = std::function<std::uint64_t(const std::filesystem::path& folder)>;
/// 0 where the free space can't be told.
std::uint64_t GetFreeSpace(const std::filesystem::path& folder);

/// Writes one set of disks, and asks for each. A set that is broken off never looks complete.
class DiskSetWriter {
 public:
  /// The files have different names.
  DiskSetWriter(std::vector<std::filesystem::path> files, std::filesystem::path folder,
                FreeSpace free_space);

  FileReport Write();

 private:
  bool BeginSet();
  bool EndSet();
  void BreakOff();
  bool PromptForBackupDisk();
  bool IsDiskUsable() const;
  bool MayOverwriteOldFiles();
  Result RemoveOldFiles();

  FileOutcome WriteFile(const std::filesystem::path& file, WatchedWork& work);
  Result WritePiece(const std::filesystem::path& file, std::istream& source,
                    const ByteWatch& watch);
  std::filesystem::path TargetOf(const std::filesystem::path& file) const;
  bool HasRoom() const;

  const std::vector<std::filesystem::path> files_;
  const std::filesystem::path folder_;
  const FreeSpace free_space_;
  FileReport report_;
  int disk_ = 0;
  /// Files on this disk that an earlier backup has left under names of this one. They would pass
  /// for pieces of this set.
  std::vector<std::filesystem::path> old_files_;
};

}  // namespace quorvex
