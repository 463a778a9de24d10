#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace quorvex {

/// A new folder for one test, deleted with everything in it when the test is over.
class TempFolder {
 public:
  TempFolder();
  ~TempFolder();
  TempFolder(const TempFolder&) = delete;
  TempFolder& operator=(const TempFolder&) = delete;

  const std::filesystem::path& path() const { return path_; }
  std::filesystem::path operator/(std::string_view name) const { return path_ / name; }

  /// Writes a file, and the folders above it, and returns its path.
  std::filesystem::path Write(std::string_view name, std::string_view content) const;
  /// The content of a file; empty when there is none.
  std::string Read(std::string_view name) const;

 private:
  std::filesystem::path path_;
};

}  // namespace quorvex
