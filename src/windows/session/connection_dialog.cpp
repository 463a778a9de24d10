#include "windows/session/connection_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>

#include "command_ids.h"
#include "dialog_ids/session.h"
#include "session/shared/shared_session.h"
#include "windows/frame/free_place.h"
#include "windows/session/log_message_box.h"
#include "windows/session/session_user_dialog.h"

namespace quorvex {

using namespace dlg::connections;

namespace {

int FindRow(const std::vector<std::u16string>& rows, const std::u16string& wanted) {
  const auto found = std::ranges::find(rows, wanted);
  return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

/// Shortens text that comes from other users, who may send any length.
QString Shortened(const QString& text) {
  constexpr int kMost = 60;
  return text.size() <= kMost ? text : text.left(kMost) + "…";
}

}  // namespace

CConnectionDlg::CConnectionDlg(CMainFrame& frame, SessionService& service, QWidget* parent)
    : CDialogExt(dlg::kConnections, parent),
      frame_(frame),
      service_(service),
      log_(new CLogMessageBox) {
  SetCaptionIcon(cmd::kConnections);
  SetCustomControl(kLog, log_);
  OnUserChange(kSessions, [this] {
    current_ = GetWideText(kSessions);
    RefreshUsers();
  });
  OnClick(kProperties, [this] { OnProperties(); });
  OnDoubleClick(kUsers, [this] { OnProperties(); });
  EnableWhen(kProperties, [this] { return GetNumber(kUsers) >= 0; });
  OnClick(kTakeOffer, [this] { AnswerOffer(&EntryOffers::Accept); });
  OnClick(kRefuseOffer, [this] { AnswerOffer(&EntryOffers::Refuse); });
  Control<QLabel>(kOffer).setTextFormat(Qt::PlainText);
  // Enter must send the message that is being typed, and press none of these buttons.
  for (const int id : {kProperties, kTakeOffer, kRefuseOffer}) {
    Control<QPushButton>(id).setAutoDefault(false);
  }
  connect(&Control<QLineEdit>(kMessage), &QLineEdit::returnPressed, this, [this] { accept(); });
  Control(kMessage).setFocus();
}

SharedSession* CConnectionDlg::session() const { return service_.FindPeerByName(current_); }

void CConnectionDlg::SetSession(const std::u16string& name) {
  std::vector<std::u16string> names;
  for (const auto& [each, session] : service_.sessions()) names.push_back(each);
  const int row = names.empty() ? -1 : std::max(FindRow(names, name), 0);
  current_ = row == -1 ? u"" : names[row];
  SetItems(kSessions, names);
  SetNumber(kSessions, row);
  RefreshUsers();
}

void CConnectionDlg::RefreshUsers() {
  // The same user stays selected: otherwise Remove could remove somebody else who has moved into
  // the row.
  const auto row = static_cast<std::size_t>(GetNumber(kUsers));
  const std::u16string chosen = row < user_ids_.size() ? user_ids_[row] : u"";
  std::vector<std::u16string> ids;
  std::vector<std::u16string> rows;
  if (const SharedSession* const current = session()) {
    for (const SharedSession::User& user : current->GetUsers()) {
      ids.push_back(user.id);
      rows.push_back(user.Describe());
    }
  }
  if (std::exchange(user_ids_, ids) != ids) {
    SetItems(kUsers, rows);
    return SetNumber(kUsers, FindRow(ids, chosen));
  }
  // The texts show the users' cursors, which move all the time. Only the texts are replaced, since
  // new rows would lose a double click whose second half is still to come.
  for (int i = 0; i < std::ssize(rows); ++i) {
    Control<QListWidget>(kUsers).item(i)->setText(ToQt(rows[i]));
  }
}

void CConnectionDlg::AddStatusLine(const QString& text, const QString& from, const QColor& color) {
  log_->AddMessage(from, text, color);
}

void CConnectionDlg::ShowOffer() {
  const EntryOffers& offers = service_.entry_offers;
  for (const int id : {kOffer, kTakeOffer, kRefuseOffer}) ShowControl(id, !offers.empty());
  if (offers.empty()) return;
  const EntryOffer& offer = offers.first();
  const QString more = offers.size() > 1 ? tr(" (%1 more)").arg(offers.size() - 1) : QString();
  // The job for which the entry was changed, which may not be the present one.
  const QString job = Shortened(PathToQt(offer.job_dictionary.stem()));
  SetText(kOffer,
          tr("%1 has changed %2 from \"%3\" to \"%4\" for the job %5. Take it over into your "
             "dictionary %6?%7")
              .arg(Shortened(ToQt(offer.from)), Shortened(ToQt(DixEntryStenoText(offer.entry))),
                   Shortened(ToQt(offer.own_text)), Shortened(ToQt(offer.entry.text)), job,
                   PathToQt(offer.dictionary.stem()), more));
}

void CConnectionDlg::AnswerOffer(void (EntryOffers::*answer)()) {
  if (!service_.entry_offers.empty()) (service_.entry_offers.*answer)();
  ShowOffer();
}

void CConnectionDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  if (std::exchange(is_placed_, true) || saved_layout().anchored) return;
  MoveTo(FindFreePlace(frame_, width()), *this);
}

void CConnectionDlg::OnProperties() {
  const auto row = static_cast<std::size_t>(GetNumber(kUsers));
  if (!session() || row >= user_ids_.size()) return;
  RunDialog(CSessionUserDlg(frame_, *session(), user_ids_[row], this));
}

void CConnectionDlg::accept() {
  const std::u16string text = GetWideText(kMessage);
  if (text.empty()) return;
  if (SharedSession* const current = session()) {
    current->SendChat(text);
  } else {
    service_.Report(text + u" (not sent: no session is open)");
  }
  SetText(kMessage, "");
}

void CConnectionDlg::reject() {
  SaveWindowPosition();
  CDialogExt::reject();
}

}  // namespace quorvex
