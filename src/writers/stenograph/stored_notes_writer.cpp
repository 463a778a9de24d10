#include "writers/stenograph/stored_notes_writer.h"

#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "writers/stenograph/replies.h"

namespace quorvex {

using namespace stenograph;

bool StenographStoredNotes::OpenStoredFile(std::size_t index) {
  if (!CWriter::OpenStoredFile(index)) return false;
  const std::filesystem::path path = stored_notes()[index].path;
  times_.Open(path);
  const std::filesystem::path recording = FindRecording(path);
  if (!recording.empty() && !target_notes_name_.empty()) {
    const std::string name = GetFileNamePart(target_notes_name_) + ".wav";
    CopyFileWithPrompt(recording, StoredPath(name, options_.job_folder));
  }
  return true;
}

void StenographStoredNotes::ReadStoredStrokes(int first, int count) {
  next_stroke_ = first;
  ReadStoredBytes(std::int64_t{first} * kStrokeSize, count * kStrokeSize);
  DecodeBuffer();
}

void StenographStoredNotes::CloseNotesFile() {
  times_.Close();
  CWriter::CloseNotesFile();
}

void StenographStoredNotes::DecodeBuffer() {
  std::size_t used = 0;
  for (; buffer_.size() - used >= kStrokeSize; used += kStrokeSize) {
    const StenoKeys keys = DecodeKeys(std::string_view(buffer_).substr(used, kStrokeSize));
    if (const auto written = times_.Read(next_stroke_++)) {
      AddStroke(keys, written->time, written->elapsed);
    } else {
      AddStroke(keys);
    }
  }
  buffer_.erase(0, used);
}

}  // namespace quorvex
