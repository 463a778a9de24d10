#include "document/files/saving_for_copy.h"

#include "core/files/file_lock.h"
#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/files/change_log.h"
#include "document/files/open_transcript.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"

namespace quorvex {
namespace {

/// Whether the file lacks changes. After a crash that is also so when there is no log: somebody may
/// have opened and saved the interrupted transcript without its last words.
bool IsBehind(const std::filesystem::path& transcript) {
  if (ChangeLog(ChangeLog::PathFor(transcript)).Exists()) return true;
  TranscriptData data;
  return ReadTranscriptInfo(transcript, data) && !data.info[DocInfoKey::kLiveSince].empty();
}

}  // namespace

void SaveTranscriptForCopy(const std::filesystem::path& transcript) {
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(transcript)) {
    if (!open->IsSavingDisabled()) open->Get<Saving>().Finish(false);
    return;
  }
  if (!PathExists(transcript) || !IsBehind(transcript) || FileLock::TryLock(transcript).IsBusy()) {
    return;
  }
  CEngDoc document;
  if (!OnOpenDocument(document, transcript)) return;
  AddLastWords(document);
  document.Get<Saving>().Finish(false);
}

void SaveBeforeExport(const std::filesystem::path& transcript) {
  const auto open = DocumentRegistry::Get().transcripts.FindOpen(transcript);
  if (open && !open->translation()) SaveTranscriptForCopy(transcript);
}

}  // namespace quorvex
