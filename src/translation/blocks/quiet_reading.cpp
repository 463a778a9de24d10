#include "translation/blocks/quiet_reading.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/files/case_files.h"
#include "document/files/change_log.h"
#include "document/files/logged_work.h"
#include "document/files/transcript_data.h"
#include "document/files/transcript_file.h"

namespace quorvex {

namespace {

std::shared_ptr<CEngDoc> Read(const std::filesystem::path& path,
                              bool (*add_logged)(const std::filesystem::path&, TranscriptData&)) {
  if (auto open = DocumentRegistry::Get().transcripts.FindOpen(path)) return open;
  std::string file;
  TranscriptData data;
  if (!ReadWholeFile(path, file) || !ReadTranscript(file, data)) return nullptr;
  add_logged(path, data);
  auto document = std::make_shared<CEngDoc>();
  LoadSnapshot(*document, std::move(data));
  return document;
}

}  // namespace

std::shared_ptr<CEngDoc> ReadQuietly(const std::filesystem::path& path) {
  return Read(path, ReadOwnLog);
}

std::shared_ptr<CEngDoc> ReadJobQuietly(const std::filesystem::path& path) {
  return Read(path, ReadLoggedWork);
}

void BringFilesTo(const std::filesystem::path& transcript) {
  const std::shared_ptr<CEngDoc> job = ReadJobQuietly(transcript);
  if (!job) return;
  job->SetPath(transcript);
  BringFilesOfJob(*job);
}

std::shared_ptr<CEngDoc> ReadFromLog(const std::filesystem::path& path) {
  auto document = std::make_shared<CEngDoc>();
  TranscriptData data;
  data.header = document->header();
  const bool is_left = PathExists(path) || WasTakenAway(path);
  if (is_left && ChangeLog(ChangeLog::PathFor(path)).Rebuild(data) > 0 &&
      !data.paragraphs.empty()) {
    LoadSnapshot(*document, std::move(data));
  }
  return document;
}

}  // namespace quorvex
