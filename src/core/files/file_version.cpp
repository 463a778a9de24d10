#include "core/files/file_version.h"

#include <sys/stat.h>

#include "core/resources.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "string_ids/core.h"

namespace quorvex {

std::string FormatFileTime(std::time_t time) {
  return FormatDateTimeText("%m/%d/%y %I:%M%p", LocalTime(time));
}

FileVersion FileVersion::Of(const std::filesystem::path& file) {
  struct stat status {};
  if (stat(file.c_str(), &status) != 0) return {};
  return {status.st_mtime, static_cast<std::uint64_t>(status.st_size)};
}

std::string FileVersion::ToText() const {
  std::string text = LoadResString(str::kSizeOfVersion);
  ReplaceAll(text, "%s", FormatFileTime(written));
  ReplaceAll(text, "%1", std::to_string(size));
  return text;
}

}  // namespace quorvex
