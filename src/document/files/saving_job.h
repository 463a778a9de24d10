#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

/// A transcript on its way into its file, for the thread that brings it there.
class SavingJob {
 public:
  std::filesystem::path path;
  std::filesystem::path backup_folder;  ///< empty: no backup copy
  std::uint64_t revision = 0;           ///< of the document that was taken

  explicit SavingJob(TranscriptData data);

  /// What became of it, in words for the user where it went wrong.
  struct Outcome {
    Result file = Result::Ok();
    Result backup = Result::Ok();
  };
  /// Replaces the file and adds a backup copy. May be tried again.
  Outcome Write() { return WriteTo(path); }
  Outcome WriteTo(const std::filesystem::path& file);
  int save_id() const { return save_id_; }

 private:
  Result WriteBackup() const;

  TranscriptData data_;
  int save_id_;
  std::u16string created_;
  std::string block_;
};

}  // namespace quorvex
