#include "jobs/manager/reverting.h"

#include <string>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/backup_copies.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

Result KeepPresentVersion(const fs::path& transcript) {
  std::string present;
  if (!PathExists(transcript)) return Result::Ok();
  if (Result read = ReadWholeFile(transcript, present); !read || present.empty()) return read;
  TranscriptData data;
  (void)ReadTranscriptInfo(transcript, data);  // a damaged one is kept too
  const BackupCopies backups(GetUserSet().ResolveFolder("BACKUP"), transcript,
                             data.info[DocInfoKey::kDateTime]);
  for (const BackupCopies::Copy& copy : backups.Find()) {
    std::string kept;
    if (ReadWholeFile(copy.file, kept) && kept == present) return Result::Ok();
  }
  return backups.Add(present);
}

}  // namespace

bool RevertTranscript(const fs::path& transcript, const fs::path& backup, FileReleaser& release) {
  if (TranscriptData data; !ReadTranscriptInfo(backup, data)) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(backup));
    return false;
  }
  if (!release.ReleaseOpenFile(transcript, FileUse::kReplace)) return false;
  // Keeping the present version moves the copies up, and the oldest goes.
  std::string chosen;
  Result done = ReadWholeFile(backup, chosen);
  if (done) done = KeepPresentVersion(transcript);
  if (done) done = ReplaceFile(transcript, chosen);
  ShowExceptionMessage("", done);
  return static_cast<bool>(done);
}

}  // namespace quorvex
