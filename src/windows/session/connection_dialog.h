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

/// The open sessions, the users of one of them, and what is said in all.
class CConnectionDlg : public CDialogExt {
 public:
  CConnectionDlg(CMainFrame& frame, SessionService& service, QWidget* parent);

  /// Lists the open sessions anew. Without one of this name the first is chosen.
  void SetSession(const std::u16string& name);
  SharedSession* session() const;
  void RefreshUsers();
  /// Shows the first of the guests' entries that wait for an answer, if there is one.
  void ShowOffer();
  void AddStatusLine(const QString& text, const QString& from, const QColor& color);

  /// Enter sends what has been typed; the window stays.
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
  std::vector<std::u16string> user_ids_;  ///< of the rows
  bool is_placed_ = false;
};

}  // namespace quorvex
