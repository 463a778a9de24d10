#include "writers/stenograph/stored_file.h"

#include <string>

#include "core/files/paths.h"
#include "core/time/clock.h"
#include "writers/stenograph/replies.h"

namespace quorvex::stenograph {
namespace {

namespace fs = std::filesystem;

/// "FILE.001" has its companions under "FILE001".
std::string CompanionName(const fs::path& notes) {
  std::string extension = PathText(notes.extension());
  if (!extension.empty()) extension.erase(0, 1);
  return PathText(notes.stem()) + extension;
}

fs::path FindBeside(const fs::path& notes, const std::string& name) {
  const fs::path found = StoredPath(name, notes.parent_path());
  return IsRegularFile(found) ? found : fs::path();
}

}  // namespace

void TimeFile::Open(const fs::path& notes) {
  Close();
  const fs::path found = FindBeside(notes, "TEXT\\" + CompanionName(notes) + ".HMS");
  if (!found.empty()) file_.open(found, std::ios::binary);
}

void TimeFile::Close() {
  file_.close();
  file_.clear();
  first_.reset();
}

std::optional<TimeFile::Time> TimeFile::Read(int stroke) {
  if (!file_.is_open()) return std::nullopt;
  unsigned char word[2];
  file_.clear();
  file_.seekg(std::streamoff{stroke} * 2);
  if (!file_.read(reinterpret_cast<char*>(word), sizeof word)) return std::nullopt;
  const StrokeTime time = DecodeTime(word[0] | word[1] << 8);
  const std::int32_t ms = TimeBytesToMs(time);
  if (!first_) first_ = ms;
  return Time{time, (ms - *first_ + kDayMs) % kDayMs};
}

fs::path FindRecording(const fs::path& notes) {
  for (const std::string& name :
       {"AUDIO\\" + CompanionName(notes) + ".WAV", "AUDIO\\" + PathText(notes.filename()) + ".WAV",
        std::string("AUDIO.WAV")}) {
    const fs::path found = FindBeside(notes, name);
    if (!found.empty()) return found;
  }
  return {};
}

}  // namespace quorvex::stenograph
