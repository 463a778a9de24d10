#include "windows/session/confluxa_setup_dialog.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/session.h"
#include "settings/user_set.h"
#include "string_ids/session.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"

namespace quorvex {

using namespace dlg::confluxa_setup;

CConfluxaSetupDlg::CConfluxaSetupDlg(QWidget* parent) : CDialogExt(dlg::kConfluxaSetup, parent) {
  SetCaptionIcon(cmd::kConnections);
  GeneralSettings& settings = GetUserSet().settings.general;
  SetText(kServer, GetUserSet().installation.server);
  Bind(kCloudUrl, settings.trellis_url);
  Bind(kCloudEmail, settings.trellis_email);
  Bind(kCloudPassword, settings.trellis_password);
}

void CConfluxaSetupDlg::accept() {
  CUserSet& user = GetUserSet();
  const std::string server = TrimBlanks(GetText(kServer));
  if (server == user.installation.server) return CDialogExt::accept();
  if (ShowAlert(str::kRestartForServer, Buttons::kYesNo) != Answer::kYes) return;
  if (const Result written = user.profile.WriteText(Profile::kUserInfo, "Server", server);
      !written) {
    Prompts::Get().ShowText(written.reason(), Buttons::kOk);
    return;
  }
  user.installation.server = server;
  // Posted, so that the program ends only after the dialogs from which this one was opened have
  // closed.
  if (CMainFrame* const frame = GetMainFrame()) frame->router().Post(cmd::kExit);
  CDialogExt::accept();
}

bool EditConfluxaSettings(QWidget* parent) { return RunDialog(CConfluxaSetupDlg(parent)); }

}  // namespace quorvex
