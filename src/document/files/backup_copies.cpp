#include "document/files/backup_copies.h"

#include <algorithm>
#include <optional>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "document/files/transcript_file.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::string FirstName(const fs::path& transcript) { return PathText(transcript.stem()) + ".bk"; }

/// When the transcript in a copy was created; nothing for a copy that can't be read.
std::optional<std::u16string> ReadCreation(const fs::path& copy) {
  TranscriptData data;
  if (!ReadTranscriptInfo(copy, data)) return {};
  return data.info[DocInfoKey::kDateTime];
}

}  // namespace

std::string FindBackupName(const fs::path& folder, const fs::path& transcript,
                           std::u16string_view created) {
  std::string name = FirstName(transcript);
  for (char mark = 'b'; mark <= 'z'; ++mark) {
    std::error_code error;
    const fs::path newest = folder / NameFromText(name + '0');
    if (!fs::exists(newest, error)) return name;
    const auto found = ReadCreation(newest);
    if (!found || *found == created) return name;
    name = FirstName(transcript) + mark;
  }
  return name;
}

std::vector<fs::path> FindBackups(const fs::path& folder, const fs::path& transcript,
                                  std::u16string_view created) {
  std::vector<std::pair<fs::file_time_type, fs::path>> copies;
  for (const fs::path& copy : FindFiles(folder, FirstName(transcript) + '*')) {
    const auto found = ReadCreation(copy);
    if (!found || (!created.empty() && *found != created)) continue;
    std::error_code error;
    copies.emplace_back(fs::last_write_time(copy, error), copy);
  }
  std::sort(copies.rbegin(), copies.rend());
  std::vector<fs::path> paths;
  for (auto& [time, path] : copies) paths.push_back(std::move(path));
  return paths;
}

}  // namespace quorvex
