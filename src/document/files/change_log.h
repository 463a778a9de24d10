#pragma once

#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

/// The changes of a transcript since it was last written whole, each record a few paragraphs as
/// they are now. When the program stops in the middle of its work, opening the transcript takes
/// them from here.
///
/// Every record names the save that it follows and the transcript's time of creation. While a
/// transcript is being written whole, the log goes on: whichever of the two files stands after a
/// crash, the records that belong to it continue it.
///
/// May be used from several threads.
class ChangeLog {
 public:
  /// In the user's folder LOG, named after the transcript's full path: two jobs with equal names in
  /// two folders have two logs.
  static std::filesystem::path PathFor(const std::filesystem::path& transcript);

  explicit ChangeLog(std::filesystem::path path) : path_(std::move(path)) {}

  const std::filesystem::path& path() const { return path_; }
  bool Exists() const;

  /// Adds a record behind the last whole one: what a crash has torn off would hide it.
  Result Append(std::string_view block);
  /// Drops all records that an earlier save has made superfluous; without any left, the file goes.
  Result KeepSince(int save_id);
  /// Leaves the way free for a new log without losing this one.
  void SetAside();

  /// Brings the transcript up to date. The number of records that belonged to it.
  int Replay(TranscriptData& data) const;
  /// The same for a transcript that is lost: what can be told from the log alone.
  int Rebuild(TranscriptData& data) const;

 private:
  std::filesystem::path path_;
  mutable std::mutex mutex_;
  bool checked_ = false;  ///< nothing torn at the end
};

}  // namespace quorvex
