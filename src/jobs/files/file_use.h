#pragma once

#include <filesystem>

namespace quorvex {

/// What a command is about to do with a file.
enum class FileUse {
  kRead,     ///< copy, pack or send it
  kRemove,   ///< move, rename or delete it
  kReplace,  ///< write over it
};

/// Frees files from the program's own use, for one command.
class FileReleaser {
 public:
  /// Frees a file. False when it stays in use; the user has said so or has been told.
  virtual bool ReleaseOpenFile(const std::filesystem::path& file, FileUse use) = 0;

  /// Opens again what had to close, when the files stand before the command ends.
  virtual void OpenAgain() {}

  /// For TransferRules::release_target.
  auto ForTargets() {
    return [this](const std::filesystem::path& file) {
      return ReleaseOpenFile(file, FileUse::kReplace);
    };
  }

 protected:
  ~FileReleaser() = default;
};

}  // namespace quorvex
