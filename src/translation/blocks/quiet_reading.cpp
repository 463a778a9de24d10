#include "translation/blocks/quiet_reading.h"

#include "core/files/files.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/files/change_log.h"
#include "document/files/transcript_data.h"
#include "document/files/transcript_file.h"

namespace quorvex {

std::shared_ptr<CEngDoc> ReadQuietly(const std::filesystem::path& path) {
  if (auto open = DocumentRegistry::Get().transcripts.FindOpen(path)) return open;
  std::string file;
  TranscriptData data;
  if (!ReadWholeFile(path, file) || !ReadTranscript(file, data)) return nullptr;
  ChangeLog(ChangeLog::PathFor(path)).Replay(data);
  auto document = std::make_shared<CEngDoc>();
  LoadSnapshot(*document, std::move(data));
  return document;
}

}  // namespace quorvex
