#pragma once

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

/// A time as "12/26/26 03:45PM".
std::string FormatFileTime(std::time_t time);

/// Time and size of a file, by which one version is told from another.
struct FileVersion {
  std::time_t written = 0;  ///< 0 when the time isn't known
  std::uint64_t size = 0;

  static FileVersion Of(const std::filesystem::path& file);
  std::string ToText() const;
};

/// Whether another file is a copy of this one that nobody has written to since: it was made later,
/// or only this one has changed. False if the disk can't tell.
bool IsOriginalOf(const std::filesystem::path& file, const std::filesystem::path& copy);

/// Whether the file was written elsewhere and then copied here with its time, as services do that
/// keep the folders of several computers alike. False if the disk can't tell.
bool CameAsCopy(const std::filesystem::path& file);

/// Other versions of a file beside it, as a service puts them aside when it finds two, or as a user
/// brings them: "smith (1).wav". One that has its own transcript is another job's.
std::vector<std::filesystem::path> FindOtherVersions(const std::filesystem::path& file);

}  // namespace quorvex
