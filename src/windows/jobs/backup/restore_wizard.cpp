#include "windows/jobs/backup/restore_wizard.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "jobs/manager/archives.h"
#include "jobs/manager/case_backup.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/jobs/backup/place_choice.h"
#include "windows/jobs/file_release.h"

namespace quorvex {
namespace {

/// Frees files for the restore. While a translation is running, the present user's file isn't
/// freed, since the translation keeps the user that it began with.
class RestoreRelease final : public FileReleaser {
 public:
  bool ReleaseOpenFile(const std::filesystem::path& file, FileUse use) override {
    const CMainFrame* const frame = GetMainFrame();
    if (frame && frame->IsTranslating() && IsPresentUsersFile(file)) return false;
    return others_.ReleaseOpenFile(file, use);
  }
  void OpenAgain() override { others_.OpenAgain(); }

 private:
  FileRelease others_;
};

}  // namespace

CWizRestore::CWizRestore(QWidget* parent) : CWizDlg(str::kRestoreWizard, parent) {
  SetCaptionIcon(cmd::kRestore);
}

void CWizRestore::ExchangePage() {
  if (page_id() == str::kRestorePlacePage) ExchangeRadio(place_);
  if (page_id() == str::kRestoreFilesPage) ExchangeNames(source_.names, chosen_);
}

void CWizRestore::NextPage() {
  if (page_id() == str::kRestorePlacePage) {
    if (!OpenSource()) return;
  } else if (chosen_.empty() &&
             (!source_.names.empty() || ListArchivesOfCases(source_.folder).empty())) {
    ShowAlert(str::kNothingSelected);
    return;
  } else {
    Restore();
  }
  ++page;
}

bool CWizRestore::OpenSource() {
  const auto place = static_cast<BackupPlace>(place_);
  const auto folder = ChooseBackupFolder(place, this);
  if (!folder || (place == BackupPlace::kFloppy && !PromptForRestoreDisk(*folder, 1))) return false;
  if (!MayRestoreFrom(*folder)) return false;
  source_ = ReadBackupSource(*folder);
  return true;
}

void CWizRestore::Restore() {
  std::vector<std::filesystem::path> restored;
  if (!chosen_.empty()) restored = RestoreChosen();
  CUserSet& user = GetUserSet();
  FileRelease release;
  UnpackRestoredFiles(restored, user.ResolveFolder("JOB"), user.ResolveFolder("USER"), release);
  const bool has_all = chosen_.size() == source_.names.size();
  if (has_all) OfferRestoreOfCases(source_.folder, release);
}

std::vector<std::filesystem::path> CWizRestore::RestoreChosen() {
  const std::filesystem::path dictionary = GetMainDictionaryPath(GetUserSet());
  std::vector<std::filesystem::path> restored;
  {
    RestoreRelease release;
    restored = RestoreFiles(source_, chosen_, release);
  }
  // The restored settings may name another main dictionary, or the one that was missing may have
  // been restored.
  auto* const main = FindService<MainDictionary>();
  if (!main) return restored;
  const std::filesystem::path named = GetMainDictionaryPath(GetUserSet());
  if (named != dictionary) main->CloseMainDictionary();
  if (named != dictionary || std::ranges::count(restored, named) > 0) main->OpenMainDictionary();
  return restored;
}

}  // namespace quorvex
