// The parts of the main window that fill the status bar.

#include <QLabel>
#include <QStatusBar>
#include <map>

#include "command_ids.h"
#include "settings/user_set.h"
#include "string_ids/frame.h"
#include "windows/frame/command_router.h"
#include "windows/frame/failures.h"
#include "windows/frame/key_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/status_pane_row.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

StatusPaneSource Switch(StatusPane place, int name_id, QString tip, std::function<bool()> is_on) {
  const QString name = ResourceText(name_id);
  return {place, name, std::move(tip), [name, is_on] { return PaneState{name, is_on()}; }};
}

QString WhyNoServer() {
  const std::string& server = GetUserSet().installation.server;
  if (server.empty()) return CMainFrame::tr("No session server is set.");
  return CMainFrame::tr("No connection with %1: QuorvexCAT.log among your documents says why.")
      .arg(ToQt(server));
}

/// Explains the letters of the status bar: "T: translating, E: editing".
QString ExplainWork(const QString& letters) {
  static const std::map<QChar, QString> kMeanings = {
      {'V', CMainFrame::tr("microphone on")},   {'I', CMainFrame::tr("realtime")},
      {'T', CMainFrame::tr("translating")},     {'O', CMainFrame::tr("sending to outputs")},
      {'M', CMainFrame::tr("modem connected")}, {'E', CMainFrame::tr("editing")}};
  QStringList parts;
  for (const QChar letter : letters) parts << QString(letter) + ": " + kMeanings.at(letter);
  return parts.join(", ");
}

}  // namespace

void CMainFrame::AddStatusBar() {
  statusBar()->addWidget(message_ = new QLabel, 1);
  message_->setMinimumWidth(1);
  statusBar()->addPermanentWidget(panes_ = new StatusPaneRow);
  AddSwitchedBar(cmd::kStatusBar, statusBar(),
                 []() -> bool& { return GetUserSet().settings.display.status_bar; });
  AddWindowPanes();
  AddSwitchPanes();
}

void CMainFrame::AddWindowPanes() {
  const auto of_window = [this](StatusPane pane) {
    const ChildFrame* frame = windows_->active();
    return frame ? frame->status_pane(pane) : QString();
  };
  AddStatusPane({StatusPane::kPlace, "", tr("Where the cursor stands"),
                 [of_window] { return PaneState{of_window(StatusPane::kPlace)}; }});
  AddStatusPane(
      {StatusPane::kScan, ResourceText(str::kPaneTextKind), tr("What is going on"), [of_window] {
         const Dictation* const dictation = FindService<Dictation>();
         const bool listens = dictation && dictation->IsMicrophoneOn();
         const QString letters = (listens ? "V" : "") + of_window(StatusPane::kScan);
         return PaneState{letters, true, ExplainWork(letters)};
       }});
  AddStatusPane({StatusPane::kKeys, ResourceText(str::kPaneLetterkeys),
                 tr("Letters run commands (HYP) or are typed as they are (TYP)"), [of_window] {
                   const QString mode = of_window(StatusPane::kKeys);
                   if (!mode.isEmpty()) return PaneState{mode};
                   return PaneState{ResourceText(str::kPaneLetterkeys),
                                    GetUserSet().settings.keyboard.letterkeys};
                 }});
}

void CMainFrame::AddSwitchPanes() {
  AddStatusPane({StatusPane::kInsert, ResourceText(str::kPaneOvertype),
                 tr("Typing inserts text (INS) or replaces it (OVR)"),
                 [] { return PaneState{GetUserSet().settings.edit.insert_mode ? "INS" : "OVR"}; }});
  AddStatusPane(Switch(StatusPane::kMulti, str::kPaneMultiScan, tr("Multi-scan"),
                       [] { return GetUserSet().settings.edit.scan_mode; }));
  const QString server = ResourceText(str::kPaneServer);
  AddStatusPane(
      {StatusPane::kService, server, tr("Connected with the session server"), [this, server] {
         const auto& is_connected = host_.outputs()->host().is_service_connected;
         const bool is_on = is_connected && is_connected();
         return PaneState{server, is_on, is_on ? QString() : WhyNoServer()};
       }});
  AddStatusPane(Switch(StatusPane::kCapsLock, str::kPaneCapsLock, tr("Caps lock"),
                       [this] { return caps_lock_; }));
  AddStatusPane(Switch(StatusPane::kNumLock, str::kPaneNumLock, tr("Num lock"),
                       [this] { return num_lock_; }));
  connect(keys_, &KeyRouter::LocksChanged, this, [this](bool caps_lock, bool num_lock) {
    caps_lock_ = caps_lock;
    num_lock_ = num_lock;
  });
}

void CMainFrame::SetStatusText(const QString& text) { message_->setText(text); }

void CMainFrame::AddStatusPane(StatusPaneSource source) { panes_->Add(std::move(source)); }

void CMainFrame::AddTroubleReport(TroubleReport report, bool can_be_put_away) {
  panes_->AddTroubleReport(std::move(report), can_be_put_away);
}

QString CMainFrame::trouble() const { return panes_->trouble(); }

void CMainFrame::RefreshState() {
  RunOrTellLater("Showing the program's state", [this] {
    const bool had_trouble = !trouble().isEmpty();
    panes_->Refresh();
    if (had_trouble == trouble().isEmpty()) ShowBarsAsSet();
    router_->RefreshActions();
  });
}

}  // namespace quorvex
