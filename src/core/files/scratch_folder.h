#pragma once

#include <filesystem>
#include <random>
#include <string>
#include <system_error>

#include "core/files/files.h"

namespace quorvex {

/// A folder of this user alone for files that nobody needs later. It goes with all that is in it.
class ScratchFolder {
 public:
  ScratchFolder()
      : path_(GetTempEnvironmentFolder() / ("scratch-" + std::to_string(std::random_device()()))) {
    // Who writes into a folder that isn't there tells the user.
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
