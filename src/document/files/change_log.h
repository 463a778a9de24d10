#pragma once

#include <cstdint>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"
#include "document/files/change_log_tails.h"
#include "document/files/transcript_data.h"
#include "document/xml/transcript_xml.h"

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
  /// All logs in that folder, also those that have been set aside.
  static std::vector<std::filesystem::path> FindAll();

  explicit ChangeLog(std::filesystem::path path) : path_(std::move(path)) {}

  const std::filesystem::path& path() const { return path_; }
  bool Exists() const;

  /// Adds a record behind the last one that can be replayed: what is torn or damaged would hide it.
  Result Append(TranscriptData record, XmlKind kind);
  /// Drops all records that an earlier save has made superfluous; without any left, the file goes.
  Result KeepSince(int save_id);
  /// Leaves the way free for a new log without losing this one, or one that was set aside before.
  void SetAside();
  /// The same, but the log also stays where it is.
  void CopyAside() const;

  struct Origin {
    int save_id = 0;
    std::u16string created;
    std::filesystem::path transcript;  ///< where it was then
  };
  /// Of the first record; nothing when there is none.
  std::optional<Origin> ReadOrigin() const;

  struct Replayed {
    int applied = 0;
    int left_out = 0;  ///< records of another state of the transcript, or behind a damaged one
  };
  /// Brings the transcript up to date, as far as the first damaged record.
  Replayed Replay(TranscriptData& data) const;
  /// The same for a transcript that is lost: what can be told from the log alone, from all records
  /// that can be read. Returns their number.
  int Rebuild(TranscriptData& data) const;

 private:
  std::filesystem::path FindPlaceAside() const;

  std::filesystem::path path_;
  mutable std::mutex mutex_;
  std::int64_t sound_size_ = 0;  ///< while the file has this size, all of it can be replayed
  LoggedTails tails_;
};

}  // namespace quorvex
