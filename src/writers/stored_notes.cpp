#include "writers/stored_notes.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"

namespace quorvex {
namespace {

/// Puts a field at the right end of its column; at least one blank stays before it.
void AddColumn(std::string& line, const std::string& field, std::size_t end) {
  const std::size_t used = line.size() + field.size();
  line.append(used < end ? end - used : 1, ' ');
  line += field;
}

std::string StoredFileLine(const std::filesystem::path& path, StoredNames names) {
  const bool is_short = names == StoredNames::kShort;
  const std::size_t name_width = is_short ? 12 : 24;
  std::error_code error;
  const auto size = std::filesystem::file_size(path, error);
  const auto written = std::filesystem::last_write_time(path, error);
  const std::tm time = LocalTime(std::chrono::system_clock::to_time_t(
      std::chrono::time_point_cast<std::chrono::system_clock::duration>(
          std::chrono::file_clock::to_sys(written))));
  std::string line =
      is_short ? PathText(path.stem()).substr(0, name_width) : PathText(path.filename());
  AddColumn(line, IntToString(size / 1024) + "K", name_width + 5);
  AddColumn(line, FormatDateTimeText("%#m/%#d/%Y", time), name_width + 16);
  AddColumn(line, FormatDateTimeText("%#H:%M", time), name_width + 22);
  return line;
}

bool IsText(const std::filesystem::path& path) {
  constexpr std::string_view kTexts[] = {"TXT", "RTF", "HTM", "HTML"};
  return std::ranges::find(kTexts, ToUpperCase(GetFileExtension(PathText(path)))) !=
         std::end(kTexts);
}

}  // namespace

std::vector<StoredNotes> FindStoredNotes(const std::filesystem::path& folder,
                                         std::string_view pattern, StoredNames names) {
  std::vector<StoredNotes> found;
  for (const auto& path : FindFiles(folder, pattern)) {
    if (names == StoredNames::kWhole && IsText(path)) continue;
    found.push_back({.line = StoredFileLine(path, names), .path = path});
  }
  return found;
}

}  // namespace quorvex
