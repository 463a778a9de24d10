#include "jobs/manager/reverting.h"

#include <string>
#include <string_view>
#include <utility>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/backup_copies.h"
#include "document/files/saving_job.h"
#include "document/files/transcript_file.h"
#include "document/job/day_on_air.h"
#include "jobs/files/file_engine.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/blocks/redacted_replacement.h"
#include "translation/session/later_version.h"
#include "translation/session/text_on_air.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// Nobody is to offer what the user wants to be rid of. Those who read along today know the present
/// version.
Result PutInPlace(const fs::path& transcript, std::string_view earlier, const CEngDoc* present) {
  const bool is_on_air = present && WasOnAirToday(*present);
  TranscriptData data;
  if (Result read = ReadTranscript(earlier, data); !read) {
    return is_on_air ? read : ReplaceFile(transcript, earlier);
  }
  CEngDoc document;
  document.SetPath(transcript);
  LoadSnapshot(document, std::move(data));
  ForgetReplacedVersions(document);
  if (is_on_air) LeaveTextOnAir(*present, document);
  return SavingJob(TakeSnapshot(document)).WriteTo(transcript).file;
}

}  // namespace

bool RevertTranscript(const fs::path& transcript, const fs::path& backup, FileReleaser& release) {
  if (TranscriptData data; !ReadTranscriptInfo(backup, data)) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(backup));
    return false;
  }
  const std::u16string created = ReadCreation(transcript).value_or(u"");
  const fs::path other = BackupCopies(backup.parent_path(), transcript, created).FindOther(backup);
  if (!other.empty() &&
      ShowAlert(str::kCopyOfAnother, Buttons::kYesNoSafe, PathText(other)) != Answer::kYes) {
    return false;
  }
  if (!MayReplaceRedacted(transcript, backup)) return false;
  const auto present = ReadQuietly(transcript);
  if (!release.ReleaseOpenFile(transcript, FileUse::kReplace)) return false;
  // Keeping the present version moves the copies up, and the oldest goes.
  std::string chosen;
  Result done = ReadWholeFile(backup, chosen);
  if (done) done = KeepPresentVersion(GetUserSet().ResolveFolder("BACKUP"), transcript);
  if (done) done = PutInPlace(transcript, chosen, present.get());
  ShowExceptionMessage("", done);
  return static_cast<bool>(done);
}

}  // namespace quorvex
