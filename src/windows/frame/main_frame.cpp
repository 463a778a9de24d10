#include "windows/frame/main_frame.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLabel>
#include <QMenuBar>
#include <QMimeData>
#include <QScreen>
#include <QStatusBar>
#include <QTimer>
#include <QUrl>
#include <QVBoxLayout>
#include <algorithm>
#include <utility>

#include "command_ids.h"
#include "core/log.h"
#include "document/files/close_transcript.h"
#include "editor/edit_commands.h"
#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/frame/document_tabs.h"
#include "windows/frame/installation_memory.h"
#include "windows/frame/key_router.h"
#include "windows/frame/main_dictionary.h"
#include "windows/frame/program_host.h"
#include "windows/frame/status_pane_row.h"
#include "windows/frame/tool_bars.h"
#include "windows/frame/utility_windows.h"
#include "windows/frame/workspace.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

CMainFrame* main_frame = nullptr;

constexpr std::string_view kSection = "Quorvex";
constexpr std::string_view kPlace = "WindowPos";

// The place is kept as ten numbers: flags, how the window is shown, where it stands minimised and
// maximised, then its normal edges.
constexpr int kShownNormal = 1;
constexpr int kShownMaximized = 3;

/// The commands of transcripts, which nobody knows while none is open.
bool NeedsTranscript(int id) {
  constexpr int kOfWindow[] = {
      cmd::kCut,       cmd::kCopy,   cmd::kPaste,   cmd::kWriteBlock, cmd::kSeparateBlock,
      cmd::kReadBlock, cmd::kZoomIn, cmd::kZoomOut, cmd::kGoTo,       cmd::kGlobalsStatus};
  return std::ranges::find(kOfWindow, id) != std::end(kOfWindow) ||
         std::ranges::find(GetEditCommands(), id, &EditCommand::id) != GetEditCommands().end();
}

}  // namespace

CMainFrame* GetMainFrame() { return main_frame; }

CDixDoc* GetMainDictionary() {
  return main_frame ? main_frame->main_dictionary().document() : nullptr;
}

void SendTextToMainFrame(std::string_view text) {
  if (main_frame) main_frame->SetStatusText(ToQt(text));
}

CMainFrame::CMainFrame(ProgramHost& host) : host_(host) {
  setWindowTitle("Total Quorvex");
  setAcceptDrops(true);
  workspace_ = new Workspace(this);
  windows_ = new DocumentWindows(*workspace_, this);
  router_ = new CommandRouter(
      [this] {
        std::vector<CommandTable*> route;
        if (ChildFrame* frame = windows_->active()) route = frame->GetCommandRoute();
        route.push_back(&commands_);
        return route;
      },
      this);
  router_->why_unknown = [this](int id) {
    const ChildFrame* frame = windows_->active();
    return NeedsTranscript(id) && !(frame && frame->transcript()) ? tr("No transcript is open.")
                                                                  : NotYet();
  };
  keys_ = new KeyRouter(*this, *router_);
  main_dictionary_ = std::make_unique<MainDictionary>(*windows_);
  utility_windows_ = std::make_unique<UtilityWindows>(*this);
  host_.services.commands = router_;
  host_.services.main_dictionary = [this] { return main_dictionary_->document(); };

  AddFileCommands();
  AddWindowCommands();
  AddTranslationCommands();
  AddHelpCommands();
  AddMenus();
  AddBars();
  main_frame = this;
  tool_bars_->Restore();

  connect(windows_, &DocumentWindows::Changed, this, &CMainFrame::OnActivated);
  connect(router_, &CommandRouter::MessageWanted, this,
          [this](const QString& text) { statusBar()->showMessage(text, 5000); });
  connect(router_, &CommandRouter::HasRun, this, &CMainFrame::RefreshState);
  auto* refresh = new QTimer(this);
  connect(refresh, &QTimer::timeout, this, &CMainFrame::RefreshState);
  refresh->start(250);
}

CMainFrame::~CMainFrame() {
  // Windows that close now find no main window any more.
  disconnect(windows_, nullptr, this, nullptr);
  main_frame = nullptr;
  host_.services = {};
}

void CMainFrame::AddBars() {
  auto* center = new QWidget(this);
  auto* column = new QVBoxLayout(center);
  column->setContentsMargins(0, 0, 0, 0);
  column->setSpacing(0);
  column->addWidget(workspace_);
  column->addWidget(tabs_ = new DocumentTabs(*windows_, center));
  setCentralWidget(center);

  tool_bars_ = std::make_unique<ToolBars>(*this, *router_);
  statusBar()->addWidget(message_ = new QLabel, 1);
  statusBar()->addPermanentWidget(panes_ = new StatusPaneRow);
  AddSwitchedBar(cmd::kStatusBar, statusBar(),
                 []() -> bool& { return GetUserSet().settings.display.status_bar; });
  connect(keys_, &KeyRouter::LocksChanged, panes_, [this](bool caps_lock, bool num_lock) {
    panes_->SetOn(StatusPane::kCapsLock, caps_lock);
    panes_->SetOn(StatusPane::kNumLock, num_lock);
  });
}

// --- Translation

CEngDoc* CMainFrame::FindTranslatingDocument(ChildFrame** frame) const {
  for (ChildFrame* shown : windows_->all()) {
    CEngDoc* document = shown->transcript();
    if (document == nullptr || !document->IsRealtimeAttached()) continue;
    if (frame) *frame = shown;
    return document;
  }
  if (frame) *frame = nullptr;
  for (const TranscriptLease& document : DocumentRegistry::Get().transcripts.all()) {
    if (document->IsRealtimeAttached()) return document.get();
  }
  return nullptr;
}

void CMainFrame::StopTranslation() {
  if (CEngDoc* document = FindTranslatingDocument()) DetachRealtime(*document);
}

// --- Around the documents

void CMainFrame::SetStatusText(const QString& text) { message_->setText(text); }

void CMainFrame::ShowServerMessage(std::string_view text, std::string_view from,
                                   const QColor& color) {
  last_server_message_ = from.empty() ? std::string(text) : std::string(from) + ": " += text;
  // The log tells that there was a message, not what people say to each other.
  WriteLog("SRV: message of " + std::to_string(text.size()) + " characters");
  emit ServerMessage(std::string(text), std::string(from), color);
  emit InfoBarOutdated();
}

void CMainFrame::AddUtilityWindow(int command, MakeWindow make, bool takes_keyboard) {
  utility_windows_->Add(command, std::move(make), takes_keyboard);
  commands_.On(command, [this, command] { utility_windows_->Toggle(command); })
      .CheckedIf([this, command] { return utility_windows_->IsShown(command); });
}

QWidget* CMainFrame::GetUtilityWindow(int command, bool make) {
  return utility_windows_->Get(command, make);
}

void CMainFrame::SelectNextUtilityWindow() {
  if (QWidget* next = utility_windows_->Next()) {
    next->raise();
    next->activateWindow();
    next->setFocus();
    return;
  }
  activateWindow();
  if (ChildFrame* frame = windows_->active()) windows_->Activate(*frame);
}

void CMainFrame::AddSwitchedBar(int command, QWidget* bar, std::function<bool&()> setting) {
  commands_
      .On(command,
          [bar, setting] {
            setting() = bar->isHidden();
            bar->setVisible(setting());
          })
      .CheckedIf([bar] { return !bar->isHidden(); });
  bar->setVisible(setting());
  switched_bars_.push_back({bar, std::move(setting)});
}

void CMainFrame::ToggleFullScreen() {
  is_in_full_screen_ = !is_in_full_screen_;
  const bool on = is_in_full_screen_;
  ChildFrame* transcript = nullptr;
  for (ChildFrame* frame : windows_->all()) {
    if (transcript == nullptr && frame->transcript()) transcript = frame;
  }
  if (transcript) {
    transcript->SetFullScreen(on);
    if (on) transcript->showMaximized();
  }
  menuBar()->setVisible(!on);
  if (on) {
    tool_bars_->Hide();
    statusBar()->hide();
    setWindowState(windowState() | Qt::WindowFullScreen);
  } else {
    setWindowState(windowState() & ~Qt::WindowFullScreen);
    tool_bars_->ShowAgain();
    for (const SwitchedBar& switched : switched_bars_) switched.bar->setVisible(switched.setting());
  }
}

void CMainFrame::ApplySettings() {
  QApplication::setFont(InterfaceFont());
  tool_bars_->TakeFromUser();
  for (const SwitchedBar& switched : switched_bars_) switched.bar->setVisible(switched.setting());
  tabs_->Refresh();
  RefreshState();
  emit SettingsChanged();
}

void CMainFrame::OnActivated() {
  ChildFrame* frame = windows_->active();
  if (frame) {
    connect(frame, &ChildFrame::StatusChanged, this, &CMainFrame::RefreshState,
            Qt::UniqueConnection);
  }
  RefreshState();
  emit ActiveFrameChanged(frame);
}

void CMainFrame::RefreshState() {
  const UserSettings& settings = GetUserSet().settings;
  const ChildFrame* frame = windows_->active();
  for (const StatusPane pane : {StatusPane::kPlace, StatusPane::kScan}) {
    panes_->SetText(pane, frame ? frame->status_pane(pane) : QString());
  }
  panes_->SetText(StatusPane::kInsert, settings.edit.insert_mode ? "INS" : "OVR");
  panes_->SetOn(StatusPane::kMulti, settings.edit.scan_mode);
  panes_->SetOn(StatusPane::kKeys, settings.keyboard.letterkeys);
  const auto& is_connected = host_.outputs()->host().is_service_connected;
  panes_->SetOn(StatusPane::kService, is_connected && is_connected());
  router_->RefreshActions();
}

// --- Place and end

void CMainFrame::RestorePlace() {
  const std::string text = GetUserSet().profile.ReadText(kSection, kPlace);
  const QStringList numbers = QString::fromStdString(text).split(',');
  const auto number = [&numbers](int index) { return numbers[index].toInt(); };
  QRect place;
  if (numbers.size() == 10) place.setCoords(number(6), number(7), number(8) - 1, number(9) - 1);
  // The screen where it stood may be at home.
  const QScreen* screen = QApplication::screenAt(place.center());
  if (screen && place.width() >= minimumSizeHint().width()) {
    setGeometry(place);
    if (number(1) == kShownMaximized) setWindowState(Qt::WindowMaximized);
    return;
  }
  const QRect free = QApplication::primaryScreen()->availableGeometry();
  place.setSize(QSize(1280, 860).boundedTo(free.size() * 9 / 10));
  place.moveCenter(free.center());
  setGeometry(place);
}

void CMainFrame::SavePlace() {
  if (is_in_full_screen_) ToggleFullScreen();
  tool_bars_->Save();
  tool_bars_->GiveToUser();
  const QRect place = normalGeometry();
  const int shown = isMaximized() ? kShownMaximized : kShownNormal;
  const QString text = QString("0,%1,-1,-1,-1,-1,%2,%3,%4,%5")
                           .arg(shown)
                           .arg(place.left())
                           .arg(place.top())
                           .arg(place.right() + 1)
                           .arg(place.bottom() + 1);
  RememberForInstallation(kSection, kPlace, text.toStdString());
}

void CMainFrame::closeEvent(QCloseEvent* event) {
  event->ignore();
  emit CloseRequested();
}

void CMainFrame::dragEnterEvent(QDragEnterEvent* event) {
  if (event->mimeData()->hasUrls()) event->acceptProposedAction();
}

void CMainFrame::dropEvent(QDropEvent* event) {
  std::vector<std::filesystem::path> files;
  for (const QUrl& url : event->mimeData()->urls()) {
    if (url.isLocalFile()) files.push_back(PathFromQt(url.toLocalFile()));
  }
  event->acceptProposedAction();
  // The program that the files come from waits for the end of this call.
  QTimer::singleShot(0, this, [this, files] { emit FilesDropped(files); });
}

}  // namespace quorvex
