#include "realtime/translated_notes.h"

#include <string>
#include <vector>

#include <fcntl.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"

namespace quorvex {

void TranslatedNotes::Open(const std::filesystem::path& file) {
  file_.Close();
  path_ = file;
  now_ = kept_ = left_ = {};
  std::string content;
  if (!ReadWholeFile(path_, content)) return;
  const std::vector<std::string> fields = SplitString(content, '\0');
  if (fields.size() > 2) left_ = {StoredPath(fields[1]), StringToInt(fields[0])};
}

void TranslatedNotes::Set(const std::filesystem::path& notes, int strokes) {
  now_.strokes = strokes;
  if (now_.notes != notes) now_.notes = notes;
}

void TranslatedNotes::Keep() {
  if (now_ == kept_) return;
  kept_ = now_;
  if (!file_.IsOpen()) {
    file_.Reset(
        open(path_.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, static_cast<mode_t>(kOnlyOwner)));
  }
  // What a longer path has left behind the last zero byte does no harm.
  const std::string content = IntToString(now_.strokes) + '\0' + PathText(now_.notes) + '\0';
  const bool is_written =
      pwrite(file_.get(), content.data(), content.size(), 0) == std::ssize(content);
  if (!is_written) (void)truncate(path_.c_str(), 0);
}

std::optional<int> TranslatedNotes::Count(const std::filesystem::path& notes) const {
  if (left_.notes.empty() || left_.notes != notes) return {};
  return left_.strokes;
}

}  // namespace quorvex
