#pragma once

#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CMainFrame;
class SessionService;
class SharedSession;

/// Shows one user of a session. The user or the session may be gone before the dialog is closed.
class CSessionUserDlg : public CDialogExt {
 public:
  CSessionUserDlg(CMainFrame& frame, const SharedSession& session, std::u16string user_id,
                  QWidget* parent);

 private:
  void OnClickInSession(int button, void (CSessionUserDlg::*action)(SharedSession&));
  void OnColor(SharedSession& session);
  void OnFind(SharedSession& session);
  void OnRemove(SharedSession& session);
  void OnSend(SharedSession& session);
  void OnPassword(SharedSession& session);

  CMainFrame& frame_;
  SessionService& service_;
  const std::u16string session_name_;
  const std::u16string user_id_;
  const std::u16string user_name_;
};

}  // namespace quorvex
