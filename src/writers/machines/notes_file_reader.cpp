#include "writers/machines/notes_file_reader.h"

#include <algorithm>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// No larger file is taken for notes: weeks of testimony are less, but the folder may hold
/// recordings.
constexpr std::uintmax_t kLargestNotes = 32 << 20;

bool ReadNotes(const fs::path& path, std::string& content) {
  std::error_code error;
  return fs::file_size(path, error) <= kLargestNotes && ReadWholeFile(path, content);
}

}  // namespace

bool NotesFileReader::OpenStoredFile(std::size_t index) {
  CloseNotesFile();
  ForgetStrokes();
  const auto notes = stored_notes();
  std::string content;
  if (index >= notes.size() || !ReadNotes(notes[index].path, content)) return false;
  strokes_ = Decode(notes[index].path, content);
  return true;
}

void NotesFileReader::ReadStoredStrokes(int first, int count) {
  const int end = std::min(first + count, static_cast<int>(strokes_.size()));
  for (int i = std::max(first, 0); i < end; ++i) {
    const auto& [keys, time, milliseconds] = strokes_[i];
    time ? AddStroke(keys, *time, milliseconds) : AddStroke(keys);
  }
}

fs::path NotesFileReader::FindCompanion(const fs::path& notes, std::string_view extension) {
  const fs::path found =
      StoredPath(PathText(notes.stem()) + std::string(extension), notes.parent_path());
  return IsRegularFile(found) ? found : fs::path();
}

std::string NotesFileReader::ReadCompanion(const fs::path& notes, std::string_view extension) {
  std::string content;
  return ReadNotes(FindCompanion(notes, extension), content) ? content : std::string();
}

void NotesFileReader::CopyRecording(const fs::path& notes) const {
  CopyCompanion(notes, ".wav", GetFileNamePart(target_notes_name_));
}

void NotesFileReader::CopyShadows(const fs::path& notes) const {
  CopyCompanion(notes, ".pnt", target_notes_name_);
}

void NotesFileReader::CopyCompanion(const fs::path& notes, std::string_view extension,
                                    const std::string& name) const {
  const fs::path source = FindCompanion(notes, extension);
  if (source.empty() || name.empty()) return;
  const fs::path target = StoredPath(name + std::string(extension), options_.job_folder);
  std::error_code error;
  if (!fs::equivalent(source, target, error)) CopyFileWithPrompt(source, target);
}

}  // namespace quorvex
