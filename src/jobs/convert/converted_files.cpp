#include "jobs/convert/converted_files.h"

#include "core/files/file_lock.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/document_registry.h"
#include "document/files/backup_copies.h"
#include "document/files/change_log.h"
#include "document/files/open_transcript.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving_job.h"
#include "document/job/pending_globals.h"
#include "document/pages/pagination.h"
#include "jobs/files/file_engine.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "string_ids/interchange.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

template <typename Open>
bool OpenAndClose(const fs::path& file, Open open, const std::function<bool(CEngDoc&)>& work) {
  if (!PathExists(file)) return ReportConversion({FailureAt(file, "opened", ENOENT)});
  auto document = open(file);
  if (!document) return false;
  WaitForGlobalTask(*document);
  const bool is_done = work(*document);
  return DocumentRegistry::Get().transcripts.Close(document) && is_done;
}

}  // namespace

std::string BaseNameOf(const fs::path& file) { return GetFileBaseName(PathText(file)); }

fs::path WithExtension(const fs::path& file, std::string_view extension) {
  return StoredPath(SetFileExtension(PathText(file), extension));
}

bool ReportConversion(const ConversionResult& result) {
  ShowExceptionMessage({}, result.written);
  return result.IsDone();
}

bool IsFreeToReplace(const fs::path& target) {
  const DocumentRegistry& open = DocumentRegistry::Get();
  if (!open.transcripts.FindOpen(target) && !open.notes.FindOpen(target) &&
      !open.dictionaries.FindOpen(target) && !FileLock::TryLock(target).IsBusy()) {
    return true;
  }
  ShowAlert(str::kConversionTargetIsOpen, Buttons::kOk, PathText(target));
  return false;
}

bool MakeTranscriptFile(const fs::path& target, const CUserSet& user,
                        const TranscriptReader& read) {
  if (!IsFreeToReplace(target)) return false;
  CEngDoc document(user);
  BeginTranscript(document);
  const std::optional<ImportedTranscript> imported = read(document);
  if (!imported) return false;
  CDocHandle at(document);
  imported->InsertAt(at, {});
  document.edit_position().MoveToDocumentStart();
  UpdatePageCounts(document);
  if (!IsFreeToReplace(target)) return false;  // reading may have taken a while
  KeepOverwritten(target, {}, {});
  const Result written = SavingJob(TakeSnapshot(document)).WriteTo(target).file;
  ShowExceptionMessage({}, written);
  if (!written) return false;
  // What an earlier transcript of this name has left isn't this one's.
  if (ChangeLog log(ChangeLog::PathFor(target)); log.Exists()) log.SetAside();
  BackupCopies(GetUserSet().ResolveFolder("BACKUP"), target, {}).Disown();
  return true;
}

bool UseTranscript(const fs::path& file, const std::function<bool(CEngDoc&)>& work) {
  return OpenAndClose(file, OpenForReading, work);
}

bool ChangeTranscript(const fs::path& file, const std::function<bool(CEngDoc&)>& work) {
  const auto open = [](const fs::path& path) {
    return DocumentRegistry::Get().transcripts.Open(path);
  };
  return OpenAndClose(file, open, [&](CEngDoc& document) {
    if (document.IsRealtimeAttached()) {
      ShowAlert(str::kBeingTranslated);
    } else if (document.IsSavingDisabled()) {
      ShowAlert(str::kReadOnlyFile, Buttons::kOk, PathText(file));
    } else {
      AddLastWords(document);
      return work(document);
    }
    return false;
  });
}

bool UseDictionary(const fs::path& file, const std::function<bool(CDixDoc&)>& work) {
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  const bool is_new = !PathExists(file);
  DixRegistry::Lease dictionary = dictionaries.Open(file);
  if (!dictionary) return false;
  const bool is_done = work(*dictionary);
  const bool is_empty = dictionary->GetIndex().GetCount() == 0;
  dictionaries.Close(dictionary);
  if (is_new && is_empty && !is_done) DeleteFileForced(file);
  return is_done;
}

}  // namespace quorvex
