#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/files/files.h"
#include "core/files/watched_copy.h"
#include "jobs/files/file_engine.h"

namespace quorvex {

class WatchedWork;

/// Asks until the disk of this number is in the folder; false when cancelled. The only disk of a
/// set has no marker.
bool PromptForRestoreDisk(const std::filesystem::path& folder, int disk);

/// Joins the pieces of files from a set of disks, of which the first is in the folder. A file grows
/// beside its target, and takes that one's place only when it is whole.
class DiskSetReader {
 public:
  /// `listed`: all names of the set, in its order.
  DiskSetReader(std::filesystem::path folder, std::vector<std::string> listed)
      : folder_(std::move(folder)), listed_(std::move(listed)) {}

  /// Restores files. Of a source only the name counts. Disks behind the last file that is wanted
  /// aren't asked for.
  FileReport Read(const std::vector<FileTransfer>& files);

 private:
  struct Wanted {
    std::size_t place = 0;  ///< in the list
    std::filesystem::path target;
    std::unique_ptr<FileReplacement> joined;
    FileOutcome outcome = FileOutcome::kNotReached;
  };

  bool ReadDisk(WatchedWork& work);
  bool ReadPiece(Wanted& file, WatchedWork& work);
  Result Append(Wanted& file, const ByteWatch& watch) const;
  bool Settle(Wanted& file, const Result& result);
  bool ChangeDisk();
  bool NeedsMore() const;
  /// The place in the list behind the last file on this disk; 0 without any.
  std::size_t FindEndOfDisk() const;
  std::filesystem::path PieceAt(std::size_t place) const;

  const std::filesystem::path folder_;
  const std::vector<std::string> listed_;
  std::vector<Wanted> wanted_;
  int disk_ = 1;
  /// Files before this place have no more pieces to come.
  std::size_t ended_ = 0;
};

}  // namespace quorvex
