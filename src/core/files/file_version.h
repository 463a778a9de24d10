#pragma once

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <string>

namespace quorvex {

/// "12/26/26 03:45PM"
std::string FormatFileTime(std::time_t time);

/// What tells one version of a file from another.
struct FileVersion {
  std::time_t written = 0;  ///< 0 when it isn't known
  std::uint64_t size = 0;

  static FileVersion Of(const std::filesystem::path& file);
  std::string ToText() const;
};

}  // namespace quorvex
