#include "translation/blocks/quiet_reading.h"

#include <string>
#include <utility>

#include "audio/files/recording_names.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/files/case_files.h"
#include "document/files/change_log.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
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
  const auto get_names = [](const CEngDoc& document) {
    const TranscriptHeader& header = document.header();
    return std::pair(header.dictionaries.empty() ? "" : header.dictionaries.front().name,
                     document.GetUserData(kEarlierRecordings));
  };
  const auto before = get_names(*job);
  BringFilesOfJob(*job);
  const auto [words, sound] = get_names(*job);
  auto& transcripts = DocumentRegistry::Get().transcripts;
  if (std::pair(words, sound) == before || transcripts.FindOpen(transcript) == job) return;
  // They have to find them there the next time, too.
  auto open = transcripts.Open(transcript);
  if (!open) return;
  TranscriptHeader& header = open->EditHeaderKeepingLayout();
  if (!header.dictionaries.empty()) header.dictionaries.front().name = words;
  if (!sound.empty()) open->SetUserData(kEarlierRecordings, sound);
  open->Get<Saving>().Finish(false);
  transcripts.Close(open);
}

std::filesystem::path FindNotesOf(const std::filesystem::path& transcript) {
  const std::filesystem::path own = GetNotesOfJob(transcript);
  const std::shared_ptr<CEngDoc> job = PathExists(own) ? nullptr : ReadJobQuietly(transcript);
  if (!job) return own;
  job->SetPath(transcript);
  return FindNotes(*job);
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
