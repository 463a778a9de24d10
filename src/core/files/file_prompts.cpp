#include "core/files/file_prompts.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "string_ids/core.h"

namespace quorvex {

bool ConfirmOverwrite(const std::filesystem::path& path) {
  std::error_code error;
  return !std::filesystem::exists(path, error) ||
         ShowAlert(str::kOverwriteFile, Buttons::kYesNo, PathText(path)) == Answer::kYes;
}

ExistingFile AskAboutExisting(const std::filesystem::path& target, const FileVersion& present,
                              const FileVersion& coming) {
  if (!PathExists(target)) return ExistingFile::kOverwrite;
  const bool is_newer = coming.written != 0 && present.written > coming.written;
  const int answer =
      ShowAlert(str::kOverwriteOrAppend, is_newer ? Buttons::kOwnLabelsSafe : Buttons::kOwnLabels,
                PathText(target) + " (" + present.ToText() + ')');
  return answer == 0   ? ExistingFile::kOverwrite
         : answer == 1 ? ExistingFile::kAppend
                       : ExistingFile::kCancel;
}

bool CopyFileWithPrompt(const std::filesystem::path& source, const std::filesystem::path& target,
                        bool ask) {
  // No is the default answer: recordings are copied here too, and one Enter too many must not cost
  // the existing one.
  if (ask && PathExists(target) &&
      ShowAlert(str::kOverwriteFile, Buttons::kYesNoSafe, PathText(target)) != Answer::kYes) {
    return false;
  }
  for (;;) {
    const Result copied = CopyFileWhole(source, target);
    if (copied) return true;
    constexpr int kRetryLabel = 0;
    if (ShowAlert(str::kCopyError, Buttons::kOwnLabels, copied.reason()) != kRetryLabel)
      return false;
  }
}

void ShowExceptionMessage(std::string_view prefix, const Result& result) {
  if (!result) Prompts::Get().ShowText(std::string(prefix) + result.reason(), Buttons::kOk);
}

}  // namespace quorvex
