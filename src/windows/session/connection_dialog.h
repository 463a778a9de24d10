#pragma once

#include <string>
#include <vector>

#include "session/shared/entry_offers.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CLogMessageBox;
class CMainFrame;
class SessionService;
class SharedSession;

/// Shows the open sessions, the users of one of them, and the messages of all.
class CConnectionDlg : public CDialogExt {
 public:
  CConnectionDlg(CMainFrame& frame, SessionService& service, QWidget* parent);

  /// Lists the open sessions anew and selects the one with this name, or else the first.
  void SetSession(const std::u16string& name);
  SharedSession* session() const;
  void RefreshUsers();
  /// Shows the first dictionary entry that a guest has offered and that is still waiting for an
  /// answer, if there is one.
  void ShowOffer();
  void AddStatusLine(const QString& text, const QString& from, const QColor& color);

  /// Called for Enter: sends the message in the field. The window stays open.
  void accept() override;
  void reject() override;

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  void OnProperties();
  void AnswerOffer(void (EntryOffers::*answer)());

  CMainFrame& frame_;
  SessionService& service_;
  CLogMessageBox* const log_;
  std::u16string current_;
  std::vector<std::u16string> user_ids_;  ///< the user in each row
  bool is_placed_ = false;
};

}  // namespace quorvex
