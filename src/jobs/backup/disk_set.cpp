#include "jobs/backup/disk_set.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "jobs/files/file_steps.h"
#include "string_ids/backup.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr char kMarkerName[] = "DISKETTE";
constexpr std::string_view kMoreFollow = "M";

/// Whether the name is that of a file in the folder itself. A separator in it may also be written
/// as an escape.
bool StaysInFolder(const std::string& name) {
  const fs::path file = NameFromText(name);
  return IsPlainFileName(name) && !file.has_parent_path() && file != "." && file != "..";
}

}  // namespace

fs::path GetMarkerPath(const fs::path& folder, int disk) {
  return StoredPath(kMarkerName + ("." + IntToString(disk)), folder);
}

bool IsMarker(const fs::path& file) { return file.stem() == kMarkerName; }

std::vector<int> FindMarkers(const fs::path& folder) {
  std::vector<int> disks;
  for (const fs::path& marker : FindFiles(folder, kMarkerName + std::string(".*"))) {
    const int disk = StringToInt(GetFileExtension(PathText(marker)));
    if (disk > 0) disks.push_back(disk);
  }
  std::ranges::sort(disks);
  return disks;
}

Result WriteDiskList(const fs::path& folder, const std::vector<fs::path>& files) {
  std::string list;
  for (const fs::path& file : files) list += PathText(file.filename()) + "\r\n";
  return ReplaceFile(GetMarkerPath(folder, 1), list);
}

std::vector<std::string> ReadDiskList(const fs::path& folder) {
  std::string list;
  if (!ReadWholeFile(GetMarkerPath(folder, 1), list)) return {};
  std::vector<std::string> names;
  for (std::string& name : SplitString(list, '\n')) {
    if (name.ends_with('\r')) name.pop_back();
    if (StaysInFolder(name) && !IsMarker(name) && std::ranges::count(names, name) == 0) {
      names.push_back(name);
    }
  }
  return names;
}

Result WriteMarker(const fs::path& folder, int disk, bool is_last) {
  return ReplaceFile(GetMarkerPath(folder, disk), is_last ? "" : kMoreFollow);
}

bool IsLastDisk(const fs::path& folder, int disk) {
  return GetFileSize(GetMarkerPath(folder, disk)) == 0;
}

bool AskForDisk(int prompt, int disk, const fs::path& folder) {
  std::string place = LoadResString(str::kPlaceOfDisks);
  ReplaceAll(place, "%s", PathText(folder));
  const std::string text = LoadResString(prompt) + IntToString(disk) + "\n\n" + place;
  return Prompts::Get().ShowText(text, Buttons::kOkCancel) == Answer::kOk;
}

}  // namespace quorvex
