#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// Replaces the file whole, unless it is that of an open document. False when it stays as it was,
/// which the user has been told.
bool WriteExportedFile(const std::filesystem::path& file, std::string_view content);

/// A folder of this user alone for files on their way out. It goes with all that is in it.
class ScratchFolder {
 public:
  ScratchFolder();
  ~ScratchFolder();
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  const std::filesystem::path& path() const { return path_; }

 private:
  std::filesystem::path path_;
};

}  // namespace quorvex
