#include "document/files/reading_transcript.h"

namespace quorvex {

OpenDocuments<CEngDoc>::Lease OpenForReading(const std::filesystem::path& path) {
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
