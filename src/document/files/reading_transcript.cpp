#include "document/files/reading_transcript.h"

#include "core/files/file_lock.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/logged_work.h"
#include "document/files/transcript_data.h"
#include "document/files/transcript_file.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

/// What a colleague or another copy of the program is writing, up to the last words. Null when
/// nobody is, or when the file has to be mended first.
OpenDocuments<CEngDoc>::Lease ReadBesideWriter(const std::filesystem::path& path) {
  if (DocumentRegistry::Get().transcripts.FindOpen(path) || !FileLock::TryLock(path).IsBusy()) {
    return nullptr;
  }
  std::string file;
  const auto copy = std::make_shared<CEngDoc>();
  TranscriptData data;
  data.header = copy->header();
  if (!ReadWholeFile(path, file) || !ReadTranscript(file, data)) return nullptr;
  // Her change log may lie on her own computer.
  if (!ReadLoggedWork(path, data)) {
    ShowAlert(str::kWriterMayHaveMore, Buttons::kOk, PathText(path));
  }
  copy->SetPath(path);
  LoadSnapshot(*copy, std::move(data));
  copy->DisableSaving();
  copy->TakeChanges();
  return copy;
}

}  // namespace

OpenDocuments<CEngDoc>::Lease OpenForReading(const std::filesystem::path& path) {
  if (auto copy = ReadBesideWriter(path)) return copy;
  DocumentRegistry& open = DocumentRegistry::Get();
  auto transcript = open.transcripts.Open(path);
  if (!transcript || !open.hooks.copy_with_last_words) return transcript;
  const auto whole = open.hooks.copy_with_last_words(*transcript);
  if (!whole) return transcript;
  CloseAfterReading(transcript);
  return whole;
}

bool CloseAfterReading(OpenDocuments<CEngDoc>::Lease& transcript) {
  return DocumentRegistry::Get().transcripts.Close(transcript);
}

void AddLastWords(CEngDoc& document) {
  const auto& write = DocumentRegistry::Get().hooks.write_last_words;
  if (write) write(document);
}

}  // namespace quorvex
