#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

/// Tells whether a file still holds what it held. Its time can't: programs that keep folders in
/// step change times and leave them alone as they please.
inline std::size_t FileDigest(std::string_view content) {
  return std::hash<std::string_view>()(content);
}

/// A transcript on its way into its file, for the thread that brings it there.
class SavingJob {
 public:
  std::filesystem::path path;
  std::filesystem::path backup_folder;    ///< empty: no backup copy
  std::uint64_t revision = 0;             ///< of the document that was taken
  std::optional<std::size_t> known_file;  ///< digest of what this program last read or wrote there

  explicit SavingJob(TranscriptData data);

  /// What became of it, in words for the user where it went wrong.
  struct Outcome {
    Result file = Result::Ok();
    Result backup = Result::Ok();
    /// Somebody else had changed the file. Their version is in this one now.
    std::filesystem::path other_version;
  };
  /// Replaces the file and adds a backup copy. May be tried again.
  Outcome Write();
  Outcome WriteTo(const std::filesystem::path& file);
  int save_id() const { return save_id_; }

 private:
  Result KeepOtherVersion(std::filesystem::path& kept);

  TranscriptData data_;
  int save_id_;
  std::u16string created_;
  std::string block_;
};

}  // namespace quorvex
