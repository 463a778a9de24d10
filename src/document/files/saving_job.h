#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/files/home_folder.h"
#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

/// A digest to find out whether a file's content has changed. Its time wouldn't do, since programs
/// that synchronize folders may change the time alone, or keep it with a new content.
inline std::size_t FileDigest(std::string_view content) {
  return std::hash<std::string_view>()(content);
}

/// The data of one save, for the thread that writes it.
class SavingJob {
 public:
  std::filesystem::path path;
  std::filesystem::path backup_folder;    ///< empty: no backup copy
  std::shared_ptr<HomeFolder> home;       ///< that of `path`, if the file was opened there
  std::uint64_t revision = 0;             ///< the document's revision that is being saved
  std::optional<std::size_t> known_file;  ///< digest of the file as last read or written
  bool is_quiet = false;                  ///< nobody is asked if it fails

  explicit SavingJob(TranscriptData data);

  /// The results of a save, with words for the user if something went wrong.
  struct Outcome {
    Result file = Result::Ok();
    Result backup = Result::Ok();
    /// Where the file's earlier content is, if somebody else had changed it; otherwise empty.
    std::filesystem::path other_version;
  };
  /// Replaces the file and adds a backup copy. May be tried again.
  Outcome Write();
  Outcome WriteTo(const std::filesystem::path& file);
  /// Adds a backup copy of what has been written, if there is a folder for it.
  Result AddBackup() const;
  int save_id() const { return save_id_; }

 private:
  Result KeepOtherVersion(std::filesystem::path& kept);

  TranscriptData data_;
  int save_id_;
  std::u16string created_;
  std::string block_;
};

}  // namespace quorvex
