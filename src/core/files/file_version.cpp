#include "core/files/file_version.h"

#include <utility>

#include <fcntl.h>
#include <sys/stat.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

struct Times {
  std::pair<std::int64_t, std::uint32_t> made;
  std::pair<std::int64_t, std::uint32_t> written;
};

Times GetTimes(const std::filesystem::path& file) {
  struct statx status {};
  (void)statx(AT_FDCWD, file.c_str(), 0, STATX_MTIME | STATX_BTIME, &status);
  return {{status.stx_btime.tv_sec, status.stx_btime.tv_nsec},
          {status.stx_mtime.tv_sec, status.stx_mtime.tv_nsec}};
}

}  // namespace

std::string FormatFileTime(std::time_t time) {
  return FormatDateTimeText("%m/%d/%y %I:%M%p", LocalTime(time));
}

FileVersion FileVersion::Of(const std::filesystem::path& file) {
  struct stat status {};
  if (stat(file.c_str(), &status) != 0) return {};
  return {status.st_mtime, static_cast<std::uint64_t>(status.st_size)};
}

bool IsOriginalOf(const std::filesystem::path& file, const std::filesystem::path& copy) {
  std::string content;
  std::string copied;
  if (!ReadWholeFile(file, content) || !ReadWholeFile(copy, copied)) return false;
  const Times own = GetTimes(file);
  const Times other = GetTimes(copy);
  return content == copied ? own.made < other.made : own.written > other.written;
}

bool CameAsCopy(const std::filesystem::path& file) {
  const Times times = GetTimes(file);
  return times.written < times.made;
}

std::vector<std::filesystem::path> FindOtherVersions(const std::filesystem::path& file) {
  const std::string pattern = PathText(file.stem()) + " (*)" + PathText(file.extension());
  std::vector<std::filesystem::path> versions = FindFiles(file.parent_path(), pattern);
  std::erase_if(versions, [](const std::filesystem::path& version) {
    return PathExists(std::filesystem::path(version).replace_extension(".qvx"));
  });
  return versions;
}

std::string FileVersion::ToText() const {
  std::string text = LoadResString(str::kSizeOfVersion);
  ReplaceAll(text, "%s", FormatFileTime(written));
  ReplaceAll(text, "%1", std::to_string(size));
  return text;
}

}  // namespace quorvex
