#include <algorithm>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/jobs.h"
#include "document/files/job_files.h"
#include "jobs/backup/backup.h"
#include "jobs/manager/archives.h"
#include "jobs/manager/case_backup.h"
#include "jobs/manager/delete_rename.h"
#include "jobs/manager/reverting.h"
#include "jobs/manager/sending.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "windows/jobs/backup/restore_wizard.h"
#include "windows/jobs/file_release.h"
#include "windows/jobs/manager/job_list.h"
#include "windows/jobs/manager/jobs_dialog.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/folder_browser.h"
#include "windows/kit/send_mail.h"

// Commands of the file manager that change files.

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::int64_t kRoomOfBackupMail = 50000;

EditSettings& Settings() { return GetUserSet().settings.edit; }

bool Mail(const std::vector<fs::path>& files) { return SendMapiMail(files); }

/// Replaces a transcript by a backup copy that the user chooses. False when the user cancels or it
/// fails.
bool ChooseAndRevert(const fs::path& transcript, FileRelease& release, QWidget* parent) {
  if (!release.ReleaseOpenFile(transcript, FileUse::kRemove)) return false;
  const std::string base = JobFileName::Of(transcript).title();
  // In a file filter, a bar would end the pattern.
  std::string pattern = base;
  std::ranges::replace(pattern, '|', '?');
  CFilePicker picker(CFilePicker::kOpen, {}, {}, CFilePicker::kFileMustExist,
                     pattern + " backup|" + pattern + ".bk*||", parent);
  picker.SetFolder("BACKUP");
  if (!RunDialog(picker)) return false;
  return RevertTranscript(transcript, picker.GetFilePath(), release);
}

}  // namespace

std::optional<Destination> CJobsDlg::ChooseDestination() {
  return quorvex::ChooseDestination(
      GetNumber(dlg::file_manager::kDestination), tab_folders_, GetUserSet(),
      [this](fs::path& folder) { return BrowseForFolder(this, folder); });
}

void CJobsDlg::CopyMoveFiles(bool move) {
  const std::optional<Destination> destination = ChooseDestination();
  if (!destination) return;
  FileRelease release;
  quorvex::CopyMoveFiles(folder_.GetSelectedPaths(), move, *destination, release, Mail);
  if (destination->kind == Destination::kFolder) ScanJobs();
}

void CJobsDlg::OnRename() {
  FileRelease release;
  const fs::path renamed = RenameJobFiles(folder_.GetSelectedPaths(), release);
  ScanJobs();
  if (renamed.empty()) return;
  // The renamed job may be in another row now. Without this, the next command would act on the job
  // that has taken its place.
  folder_.GoToJob(JobFileName::Of(renamed).job);
  list_->ShowCurrent();
}

void CJobsDlg::OnDelete() {
  const int warning = Settings().delete_warnings;
  FileRelease release;
  if (DeleteJobFiles(folder_.GetSelectedPaths(),
                     may_be_typed_ ? std::max<int>(warning, kWarnOnce) : warning, release,
                     may_be_typed_ ? Buttons::kYesNoCancelSafe : Buttons::kYesNoCancel)) {
    ScanJobs();
  }
}

void CJobsDlg::OnZip() {
  folder_.EnsureSelection();
  FileRelease release;
  const ZippedJobs zipped = ZipWithFilesOfOthers(folder_, Settings().zip_ext, release);
  ScanJobs();
  if (zipped.is_cancelled) return;
  if (!zipped.archives.empty()) return zipped.missing.Tell(str::kNotInArchive);
  if (!zipped.has_failed) ShowAlert(str::kNothingZipped);
}

void CJobsDlg::OnUnzip() {
  const std::vector<fs::path> archives = OfType(folder_.GetSelectedPaths(), "ZIP");
  bool is_complete = false;
  {
    FileRelease release;
    is_complete = UnzipArchives(archives, folder_.path(), cmd::kUnzipJobs, release).is_complete;
  }
  ScanJobs();
  if (archives.empty()) return folder_.types.TellOfNeededType("ZIP");
  if (is_complete) ShowAlert(str::kFileOperationComplete);
}

void CJobsDlg::OnBackup() {
  folder_.EnsureSelection();
  FileRelease release;
  const ZippedJobs zipped = ZipWithFilesOfOthers(folder_, Settings().zip_ext, release);
  ScanJobs();
  if (zipped.is_cancelled) return;
  if (zipped.archives.empty()) {
    if (!zipped.has_failed) ShowAlert(str::kNothingZipped);
    return;
  }
  std::optional<Destination> destination = ChooseDestination();
  if (!destination) return;
  if (destination->kind == Destination::kFolder) {
    BackupFiles(zipped.archives, MakeFolderInBackup(destination->folder, folder_.path()),
                GetFreeSpace, zipped.missing);
  } else {
    destination->room = kRoomOfBackupMail;
    quorvex::CopyMoveFiles(zipped.archives, false, *destination, release, Mail);
    if (!zipped.missing.empty()) zipped.missing.Tell(str::kNotInArchive);
  }
  SelectFolderTab(0);
}

void CJobsDlg::OnRestore() {
  CWizRestore wizard(this);
  if (RunDialog(wizard)) SelectFolderTab(0);
}

void CJobsDlg::OnRevert() {
  const std::vector<fs::path> transcripts = OfType(folder_.GetSelectedPaths(), "QVX");
  if (transcripts.empty()) return folder_.types.TellOfNeededType("QVX");
  FileRelease release;
  for (const fs::path& transcript : transcripts) {
    if (!ChooseAndRevert(transcript, release, this)) break;
  }
  SelectFolderTab(0);
}

}  // namespace quorvex
