#include "writers/machines/downloaded_notes.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::string NumberedName(std::string_view name, int number) {
  return std::string(name) + "." + IntToString(number / 100) + FormatTwoDigits(number);
}

}  // namespace

DownloadedNotes::~DownloadedNotes() {
  std::error_code ignored;
  if (!folder_.empty()) fs::remove_all(folder_, ignored);
}

void DownloadedNotes::Add(const StenoKeys& keys) {
  recordings_.back().strokes.append(keys.bytes.begin(), keys.bytes.begin() + kPlainStrokeSize);
  ++strokes_;
}

bool DownloadedNotes::EndRecording() {
  if (recordings_.back().strokes.empty()) return false;
  recordings_.emplace_back();
  return true;
}

bool DownloadedNotes::IsWhole() const {
  return std::ranges::all_of(recordings_, &Recording::is_whole);
}

Result DownloadedNotes::MakeFolder() {
  std::string folder = GetTempEnvironmentFolder() / "download-XXXXXX";
  if (mkdtemp(folder.data()) == nullptr) return FailureAt(folder, "made", errno);
  folder_ = folder;
  return Result::Ok();
}

Result DownloadedNotes::Save(std::string_view name, std::vector<StoredNotes>& listed) {
  if (Result made = MakeFolder(); !made) return made;
  for (const auto& [strokes, is_whole] : recordings_) {
    if (strokes.empty()) continue;
    const fs::path path = folder_ / NumberedName(name, static_cast<int>(listed.size()));
    if (Result written = ReplaceFile(path, strokes); !written) return written;
    listed.push_back({.line = PathText(path.filename()) + ": " + IntToString(strokes.size()) + " " +
                              DescribeStoredFile(path).date + (is_whole ? "" : " (incomplete)"),
                      .path = path,
                      .strokes = static_cast<int>(strokes.size() / kPlainStrokeSize)});
  }
  return Result::Ok();
}

}  // namespace quorvex
