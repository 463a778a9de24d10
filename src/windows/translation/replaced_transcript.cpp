#include "windows/translation/replaced_transcript.h"

#include <utility>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/backup_copies.h"
#include "settings/user_set.h"
#include "string_ids/document.h"

namespace quorvex {

bool ReplacedTranscript::PutAside(const std::filesystem::path& path) {
  if (FileLock::TryLock(path).IsBusy()) {
    ShowAlert(str::kOpenInAnotherCopy, Buttons::kOk, PathText(path));
    return false;
  }
  Result result = ReadWholeFile(path, content_);
  if (result) result = KeepPresentVersion(GetUserSet().ResolveFolder("BACKUP"), path);
  if (result && !DeleteFileForced(path)) result = Result::Failure("It can't be replaced.");
  ShowExceptionMessage("", result);
  if (result) path_ = path;
  return static_cast<bool>(result);
}

void ReplacedTranscript::BringBack() {
  if (!IsAside()) return;
  ShowExceptionMessage("", ReplaceFile(std::exchange(path_, {}), content_));
}

}  // namespace quorvex
