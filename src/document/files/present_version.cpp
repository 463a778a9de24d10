#include "document/files/present_version.h"

#include <algorithm>

#include "core/files/paths.h"
#include "dictionary/files/dix_file.h"
#include "document/files/change_log.h"

namespace quorvex {

FileVersion GetPresentVersion(const std::filesystem::path& file) {
  FileVersion version = FileVersion::Of(file);
  const bool is_dictionary = HasExtension(file, "dix");
  if (!is_dictionary && !HasExtension(file, "qvx")) return version;
  const auto changes = is_dictionary ? DixFile::JournalPath(file) : ChangeLog::PathFor(file);
  version.written = std::max(version.written, FileVersion::Of(changes).written);
  return version;
}

}  // namespace quorvex
