#include "windows/settings/user/advanced_user_dialog.h"

#include <QLineEdit>

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/settings.h"
#include "settings/files/user_commands.h"
#include "string_ids/settings.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/folder_browser.h"

namespace quorvex {

using namespace dlg::advanced_user;

CUADataDlg::CUADataDlg(const SheetContext& context, QWidget* parent)
    : CDialogExt(dlg::kAdvancedUser, parent), context_(context) {
  CUserSet& user = context.user;
  GeneralSettings& general = user.settings.general;
  SetCaptionIcon(cmd::kUserSettings);
  Bind(kAutoStart, user.installation.auto_start);
  Bind(kJournal, general.journal);
  BindPassword();
  SetChecked(kPortLog, general.port_log);
  OnClick(kPortLog, [this, &general] {
    general.port_log = IsChecked(kPortLog);
    context_.frame.ApplySettings();
  });

  BindFolder(kBrowseUsers, kUsersFolder, "MAIN");
  BindFolder(kBrowseJobs, kJobsFolder, "JOB");
  BindFolder(kBrowseBlocks, kBlocksFolder, "BLOCK");
  BindFolder(kBrowseNetwork, kNetworkFolder, "NET");
  BindFolder(kBrowseAuxiliary, kAuxiliaryFolder, "AUX");
  ShowFolders();
  OnClick(kLocations, [this, &user] {
    if (user.EditList(SettingsList::kPaths)) ShowFolders();
  });

  OnClick(kEnableAlerts, [&user] {
    if (ShowAlert(str::kBringBackMessages, Buttons::kYesNo) != Answer::kYes) return;
    user.settings.display.alerts.clear();
  });
  OnClick(kRevert, [this] { Revert(); });
  DisableWhileTranslating(context, *this, kRevert);
  OnClick(kConfluxa, [this] { context_.dialogs.confluxa(this); });
}

/// Only a hash of the password is stored, so a password is shown as dots. The first key that is
/// typed removes all of them, since they must never become part of a new password.
void CUADataDlg::BindPassword() {
  constexpr QChar kDot(0x25CF);
  constexpr int kDots = 8;
  PasswordHash& password = context_.user.settings.general.password;
  Bind([=, this, &password] { SetText(kPassword, QString(password.IsEmpty() ? 0 : kDots, kDot)); },
       [this, &password] {
         if (password_typed_) password.Set(GetText(kPassword));
       });
  OnUserChange(kPassword, [=, this] {
    if (std::exchange(password_typed_, true)) return;
    SetText(kPassword, Control<QLineEdit>(kPassword).text().remove(kDot));
  });
}

void CUADataDlg::BindFolder(int button, int field, const char* name) {
  folders_.emplace_back(field, name);
  OnClick(button, [this, name] {
    std::filesystem::path folder = context_.user.ResolveFolder(name);
    if (!BrowseForFolder(this, folder)) return;
    RelocateFolder(context_.user, name, folder);
    ShowFolders();
  });
}

void CUADataDlg::ShowFolders() {
  for (const auto& [field, name] : folders_) SetText(field, context_.user.ResolveFolder(name));
}

void CUADataDlg::Revert() {
  has_reverted_ = RevertUser(context_.user);
  if (has_reverted_) reject();
}

}  // namespace quorvex
