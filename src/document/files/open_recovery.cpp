#include "document/files/open_recovery.h"

#include <chrono>
#include <ctime>
#include <string>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/time/time_text.h"
#include "document/files/backup_copies.h"
#include "document/files/change_log.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::string TimeOfChange(const fs::path& file) {
  std::error_code error;
  const auto time = std::chrono::file_clock::to_sys(fs::last_write_time(file, error));
  const std::time_t seconds = std::chrono::system_clock::to_time_t(
      std::chrono::time_point_cast<std::chrono::system_clock::duration>(time));
  return FormatDateTimeText("%c", LocalTime(seconds));
}

std::string Describe(const BackupCopies::Copy& backup) {
  const std::string copy = "There is a backup copy of " + TimeOfChange(backup.file);
  if (backup.is_certain) return copy + ". It lacks what was done later.";
  const std::string origin = backup.origin.empty() ? "it is not known which file it was made of"
                                                   : "it was made of " + PathText(backup.origin);
  return copy + ", but " + origin + ". It may hold ANOTHER job.";
}

Recovery Ask(const std::string& question) {
  switch (Prompts::Get().ShowText(question + "|00|", Buttons::kYesNo)) {
    case Answer::kYes:
      return Recovery::kDone;
    case Answer::kNo:
      return Recovery::kDeclined;
    default:
      return Recovery::kCancelled;
  }
}

}  // namespace

Recovery RecoverTranscript(const fs::path& path, std::string_view problem, TranscriptData& data) {
  const std::string name = PathText(path) + " " + std::string(problem);
  const ChangeLog log(ChangeLog::PathFor(path));
  TranscriptData from_log = data;
  const bool has_log = log.Rebuild(from_log) > 0 && !from_log.paragraphs.empty();

  // The time of creation tells which backup copies belong to the transcript. It can often be read
  // from the beginning of a damaged file, and otherwise from the log.
  TranscriptData known;
  if (!ReadTranscriptInfo(path, known) && has_log) known.info = from_log.info;
  const std::u16string created = known.info[DocInfoKey::kDateTime];

  const BackupCopies backups(GetUserSet().ResolveFolder("BACKUP"), path, created);
  for (const BackupCopies::Copy& backup : backups.Find()) {
    std::string file;
    TranscriptData from_backup = data;
    if (!ReadWholeFile(backup.file, file) || !ReadTranscript(file, from_backup)) continue;
    const Recovery answer = Ask(name + "\n" + Describe(backup) + " Open that?");
    if (answer == Recovery::kDone) data = std::move(from_backup);
    return answer;
  }
  if (!has_log) return Recovery::kNothingLeft;
  const Recovery answer =
      Ask(name + "\nThe paragraphs changed since it was last saved are still there. Open those?");
  if (answer == Recovery::kDone) data = std::move(from_log);
  return answer;
}

bool PutDamagedFileAside(const fs::path& path) {
  std::error_code error;
  fs::rename(path, FindNameBeside(path, "damaged"), error);
  return !error;
}

}  // namespace quorvex
