#include "windows/session/session_user_dialog.h"

#include <QColorDialog>
#include <QLabel>

#include "dialog_ids/session.h"
#include "editor/edit_session.h"
#include "session/shared/shared_session.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/alert_dialog.h"
#include "windows/kit/qt_color.h"

namespace quorvex {

using namespace dlg::session_user;

CSessionUserDlg::CSessionUserDlg(CMainFrame& frame, const SharedSession& session,
                                 std::u16string user_id, QWidget* parent)
    : CDialogExt(dlg::kSessionUser, parent),
      frame_(frame),
      service_(session.service()),
      session_name_(session.GetName()),
      user_id_(std::move(user_id)),
      user_name_(session.GetUser(user_id_).name) {
  Control<QLabel>(kName).setTextFormat(Qt::PlainText);
  SetText(kName, session.GetUser(user_id_).Describe());
  EnableControl(kRemove, session.CanRemove(user_id_));
  OnClickInSession(kColor, &CSessionUserDlg::OnColor);
  OnClickInSession(kFind, &CSessionUserDlg::OnFind);
  OnClickInSession(kRemove, &CSessionUserDlg::OnRemove);
  OnClickInSession(kSend, &CSessionUserDlg::OnSend);
  OnClickInSession(kPassword, &CSessionUserDlg::OnPassword);
  Control(kMessage).setFocus();
}

void CSessionUserDlg::OnClickInSession(int button,
                                       void (CSessionUserDlg::*action)(SharedSession&)) {
  OnClick(button, [this, action] {
    if (SharedSession* const session = service_.FindPeerByName(session_name_)) {
      return (this->*action)(*session);
    }
    service_.Report(u"Session " + session_name_ + u" is not open any more");
    reject();
  });
}

void CSessionUserDlg::OnColor(SharedSession& session) {
  const int slot = session.GetUser(user_id_).color_slot;
  auto& colors = GetUserSet().settings.display.user_color;
  QColorDialog dialog(ToQColor(colors[slot]), this);
  if (!RunDialog(dialog)) return;
  colors[slot] = FromQColor(dialog.currentColor());
  frame_.ApplySettings();
  for (const auto& [name, open] : service_.sessions()) {
    if (open->GetDocument()) open->GetDocument()->UpdateAllViews(UpdateHint::kLayout);
  }
}

void CSessionUserDlg::OnFind(SharedSession& session) {
  auto* const window = dynamic_cast<CEngChildFrame*>(frame_.windows().active());
  const CDocHandle* const cursor = session.GetUser(user_id_).cursor;
  if (!window || !cursor || window->transcript() != session.GetDocument()) return;
  EditSession& edit = window->edit();
  edit.Move([&edit, at = *cursor] { edit.MoveCursorTo(at); });
}

void CSessionUserDlg::OnRemove(SharedSession& session) {
  session.Remove({.id = user_id_, .name = user_name_});
  reject();
}

void CSessionUserDlg::OnSend(SharedSession& session) {
  const std::u16string text = GetWideText(kMessage);
  if (text.empty()) return;
  session.SendPrivateChat({.id = user_id_, .name = user_name_}, text);
  SetText(kMessage, "");
}

void CSessionUserDlg::OnPassword(SharedSession& session) {
  AlertText alert;
  alert.text = LoadResString(str::kPassword) + ' ' + NameFromQt(ToQt(session.GetPassword()));
  RunDialog(CAlertDlg(0, alert, Buttons::kOk, this));
}

}  // namespace quorvex
