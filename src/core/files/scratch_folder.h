#pragma once

#include <filesystem>
#include <random>
#include <string>
#include <system_error>

#include "core/files/files.h"

namespace quorvex {

/// A private folder for files that are only needed for a while. The destructor deletes it with all
/// its files.
class ScratchFolder {
 public:
  ScratchFolder()
      : path_(GetTempEnvironmentFolder() / ("scratch-" + std::to_string(std::random_device()()))) {
    // Without the folder, writing a file in it will fail, and whoever writes tells the user.
    std::error_code ignored;
    std::filesystem::create_directory(path_, ignored);
  }
  ~ScratchFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  const std::filesystem::path& path() const { return path_; }

 private:
  std::filesystem::path path_;
};

}  // namespace quorvex
