#include "windows/session/session_dialog.h"

#include <QLabel>

#include "core/prompts.h"
#include "dialog_ids/session.h"
#include "session/shared/session_names.h"
#include "session/shared/shared_session.h"
#include "settings/user_set.h"
#include "string_ids/core.h"

namespace quorvex {

using namespace dlg::session_settings;

CSessionDlg::CSessionDlg(SharedSession& session, QWidget* parent)
    : CDialogExt(dlg::kSessionSettings, parent), session_(session) {
  Control<QLabel>(kStatus).setTextFormat(Qt::PlainText);
  SetText(kName, session.GetName());
  SetText(kPassword, session.GetPassword());
  Bind(kVisible, GetUserSet().settings.display.session_public);
}

std::u16string CSessionDlg::FindObstacle() const {
  const std::u16string name = GetWideText(kName);
  if (name.empty()) return u"The session needs a name.";
  if (!IsValidSessionName(name)) return u"The session needs a shorter name.";
  if (IsChecked(kVisible) && GetWideText(kPassword).empty()) {
    return u"Public sessions must have a password.";
  }
  if (!session_.service().IsConnected()) return u"No connection to server.";
  if (session_.service().FindPeerByName(name)) return u"You are already using that session name.";
  return {};
}

void CSessionDlg::accept() {
  const std::u16string name = GetWideText(kName);
  if (name.find_first_of(kInvalidInSessionName) != name.npos) {
    ShowAlert(str::kInvalidCharacters, Buttons::kOk, std::u16string(kInvalidInSessionName));
    return FocusControl(kName);
  }
  if (const std::u16string obstacle = FindObstacle(); !obstacle.empty()) {
    return SetText(kStatus, obstacle);
  }
  session_.SetName(name);
  session_.SetPassword(GetWideText(kPassword));
  session_.SetPublic(IsChecked(kVisible));
  // Joining an existing session needs a second Enter after the user was told that the name is in
  // use. One that comes before the server's answer only repeats the check.
  if (name == name_in_use_) return CDialogExt::accept();
  SetText(kStatus, u"Checking session name " + name + u"...");
  session_.CheckName();
}

void CSessionDlg::OnCheckReply(bool is_free, const std::u16string& name) {
  if (name != session_.GetName() || !isVisible()) return;
  if (is_free) return CDialogExt::accept();
  name_in_use_ = name;
  SetText(kStatus,
          u"Session name " + name + u" is already in use. Hit OK to join as alternate provider.");
}

}  // namespace quorvex
