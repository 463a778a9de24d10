#include "windows/jobs/backup/backup_wizard.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "document/files/job_files.h"
#include "jobs/manager/case_backup.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "windows/jobs/backup/place_choice.h"
#include "windows/jobs/file_release.h"

namespace quorvex {

CWizBackup::CWizBackup(QWidget* parent) : CWizDlg(str::kBackupWizard, parent) {
  SetCaptionIcon(cmd::kBackup);
  // The present user is selected at first, so that users who only press Next still back up their
  // own settings.
  chosen_users_ = {GetUserSet().user_file()};
}

void CWizBackup::ExchangePage() {
  switch (page_id()) {
    case str::kBackupKindsPage:
      return ExchangeChecks(&main_dictionary_, &user_settings_, &work_files_);
    case str::kBackupUsersPage:
      return ExchangeFiles(ListUserSettingsFiles(), chosen_users_);
    case str::kBackupWorkFilesPage:
      return ExchangeFiles(ListWorkFiles(), chosen_work_);
    case str::kBackupPlacePage:
      return ExchangeRadio(place_);
  }
}

bool CWizBackup::IsWanted(int id) const {
  if (id == str::kBackupUsersPage) return user_settings_ != 0;
  return id != str::kBackupWorkFilesPage || work_files_ != 0;
}

void CWizBackup::PreviousPage() {
  do {
    --page;
  } while (!IsWanted(page_id()));
}

void CWizBackup::NextPage() {
  if (page_id() == str::kBackupPlacePage) return MakeBackup();
  // Who has all jobs in folders of cases has none to choose here.
  if (page_id() == str::kBackupWorkFilesPage && chosen_work_.empty() &&
      (!ListWorkFiles().empty() || ListFoldersOfCases().empty())) {
    ShowAlert(str::kNothingSelected);
    return;
  }
  do {
    ++page;
  } while (!IsWanted(page_id()));
}

void CWizBackup::MakeBackup() {
  const auto folder = ChooseBackupFolder(static_cast<BackupPlace>(place_), this);
  if (!folder) return;
  using Files = std::vector<std::filesystem::path>;
  Files files;
  const auto add = [&files](int wanted, const Files& more) {
    if (wanted) files.insert(files.end(), more.begin(), more.end());
  };
  add(user_settings_, chosen_users_);
  add(user_settings_, ListListedDictionaries(chosen_users_));
  add(work_files_, chosen_work_);
  add(main_dictionary_, ListMainDictionaryFiles(user_settings_ ? chosen_users_ : Files()));
  const bool has_all_work = work_files_ && chosen_work_.size() == ListWorkFiles().size();
  if (BackupFiles(files, *folder)) {
    if (has_all_work) {
      FileRelease release;
      OfferBackupOfCases(*folder, GetUserSet().settings.edit.zip_ext, release);
    }
    ++page;
    return;
  }
  ShowAlert(str::kBackupFailed);
  page = 1;
}

}  // namespace quorvex
