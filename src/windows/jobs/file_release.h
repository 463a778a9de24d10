#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "jobs/files/file_use.h"

namespace quorvex {

class CEngDoc;
class ChildFrame;

/// Closes a window without asking for a name if the job has none yet: the command that closes it
/// already has a list of the job's files, in which the old name stands. False when the window stays
/// open.
bool CloseUnderItsName(ChildFrame& window);

/// Frees files from windows, dictionaries and audio, and asks before it closes anything that the
/// user works with. What is only read may stay open: its file is brought up to date. Dictionaries
/// that had to close are opened again when this object ends, so it lives as long as the command:
///
///   FileRelease release;
///   TransferFiles(files, {.release_target = release.ForTargets()});
class FileRelease final : public FileReleaser {
 public:
  FileRelease() = default;
  ~FileRelease();
  FileRelease(const FileRelease&) = delete;
  FileRelease& operator=(const FileRelease&) = delete;

  /// Frees one file. A dictionary that is only read is saved and stays open, since a live
  /// translation needs it.
  bool ReleaseOpenFile(const std::filesystem::path& file, FileUse use) override;
  void OpenAgain() override;

 private:
  bool ReleaseDictionary(const std::filesystem::path& file, FileUse use);
  void CloseOpenJobDictionaries();

  std::vector<std::weak_ptr<CEngDoc>> without_dictionaries_;
  bool closed_main_dictionary_ = false;
};

}  // namespace quorvex
