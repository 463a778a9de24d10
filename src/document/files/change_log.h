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

/// The changes of a transcript since its last full save. Each record holds some paragraphs in their
/// present state. If the program stops unexpectedly, they are applied when the transcript is next
/// opened.
///
/// Every record names the save that it follows and the transcript's time of creation. The log also
/// goes on while the transcript's file is being replaced: whether the old or the new file exists
/// after a crash, the records that belong to it continue it.
///
/// May be used from several threads.
class ChangeLog {
 public:
  /// The log of a transcript, in the user's folder LOG. Its name depends on the transcript's full
  /// path, so jobs with the same name in two folders have two logs.
  static std::filesystem::path PathFor(const std::filesystem::path& transcript);
  /// Sets the folders in which other users of this computer have their logs. A transcript may have
  /// been left there when the program died under another user.
  static void SetOtherFolders(std::vector<std::filesystem::path> folders);
  /// All logs in that folder, including those that SetAside has renamed.
  static std::vector<std::filesystem::path> FindAll();
  /// The same in another one, where a colleague may keep hers.
  static std::vector<std::filesystem::path> FindAll(const std::filesystem::path& folder);

  explicit ChangeLog(std::filesystem::path path) : path_(std::move(path)) {}

  const std::filesystem::path& path() const { return path_; }
  bool Exists() const;

  /// Adds a record. Incomplete or damaged data at the end is removed first, since nothing behind it
  /// would be replayed.
  Result Append(TranscriptData record, XmlKind kind);
  /// Removes all records from before this save, which the transcript's file holds by now. When no
  /// others are left, the log is deleted.
  Result KeepSince(int save_id);
  /// Renames the log so that a new one can begin. A log that was set aside earlier is kept too.
  void SetAside();
  /// Copies the log in the same way and leaves it in its place.
  void CopyAside() const;

  struct Origin {
    int save_id = 0;
    std::u16string created;
    std::filesystem::path transcript;  ///< path of the transcript when the record was written
  };
  /// The origin of the first record; nothing when there is none.
  std::optional<Origin> ReadOrigin() const;

  struct Replayed {
    int applied = 0;
    int left_out = 0;  ///< records of another state of the transcript, or behind a damaged one
  };
  /// Applies the records to the transcript that they belong to, up to the first damaged one.
  Replayed Replay(TranscriptData& data) const;
  /// Restores a transcript whose file is lost from all records that can be read. Returns their
  /// number.
  int Rebuild(TranscriptData& data) const;

 private:
  std::filesystem::path FindPlaceAside() const;

  std::filesystem::path path_;
  mutable std::mutex mutex_;
  std::int64_t sound_size_ = 0;  ///< the file's size when all records could be replayed
  LoggedTails tails_;
};

}  // namespace quorvex
