#include "jobs/manager/reverting.h"

#include <string>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/backup_copies.h"
#include "document/files/transcript_file.h"
#include "jobs/files/file_engine.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "translation/blocks/redacted_replacement.h"

namespace quorvex {

namespace fs = std::filesystem;

bool RevertTranscript(const fs::path& transcript, const fs::path& backup, FileReleaser& release) {
  if (TranscriptData data; !ReadTranscriptInfo(backup, data)) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(backup));
    return false;
  }
  if (!MayReplaceRedacted(transcript, backup)) return false;
  if (!release.ReleaseOpenFile(transcript, FileUse::kReplace)) return false;
  // Keeping the present version moves the copies up, and the oldest goes.
  std::string chosen;
  Result done = ReadWholeFile(backup, chosen);
  if (done) done = KeepPresentVersion(GetUserSet().ResolveFolder("BACKUP"), transcript);
  if (done) done = ReplaceFile(transcript, chosen);
  ShowExceptionMessage("", done);
  return static_cast<bool>(done);
}

}  // namespace quorvex
