#include "windows/frame/main_frame.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMenuBar>
#include <QMimeData>
#include <QScreen>
#include <QStatusBar>
#include <QTimer>
#include <QToolTip>
#include <QUrl>
#include <QVBoxLayout>
#include <algorithm>
#include <utility>

#include "command_ids.h"
#include "core/log.h"
#include "document/files/close_transcript.h"
#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/frame/document_tabs.h"
#include "windows/frame/installation_memory.h"
#include "windows/frame/key_router.h"
#include "windows/frame/program_host.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/frame/tool_bars.h"
#include "windows/frame/utility_windows.h"
#include "windows/frame/workspace.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/saved_places.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

CMainFrame* main_frame = nullptr;

constexpr std::string_view kSection = "Quorvex";
constexpr std::string_view kPlace = "WindowPos";

// The profile stores the place as ten numbers: flags, whether the window is normal or maximised,
// its places when minimised and maximised, and then the edges of its normal place.
constexpr int kShownNormal = 1;
constexpr int kShownMaximized = 3;

}  // namespace

CMainFrame* GetMainFrame() { return main_frame; }

CDixDoc* GetMainDictionary() {
  const auto* dictionary = FindService<MainDictionary>();
  return dictionary ? dictionary->document() : nullptr;
}

void SendTextToMainFrame(std::string_view text) {
  if (main_frame) main_frame->SetStatusText(ToQt(text));
}

CMainFrame::CMainFrame(ProgramHost& host) : host_(host) {
  setWindowTitle("Total Quorvex");
  setAcceptDrops(true);
  // Qt's own menu would show and hide toolbars behind the back of the user's settings.
  setContextMenuPolicy(Qt::NoContextMenu);
  workspace_ = new Workspace(this);
  windows_ = new DocumentWindows(*workspace_, this);
  AddRouter();
  keys_ = new KeyRouter(*this, *router_);
  pump_ = std::make_unique<Pump>([this](const CEngDoc& document) {
    const ChildFrame* active = windows_->active();
    return active && active->transcript() == &document;
  });
  utility_windows_ = std::make_unique<UtilityWindows>(*this);
  keys_->acts_beside = [this](const QWidget& window, int command) {
    return utility_windows_->HasCommand(window, command);
  };

  AddFileCommands();
  AddWindowCommands();
  AddHelpCommands();
  AddMenus();
  AddBars();
  main_frame = this;
  tool_bars_->Restore();

  connect(windows_, &DocumentWindows::Changed, this, &CMainFrame::OnActivated);
  connect(windows_, &DocumentWindows::Opened, this,
          [this](ChildFrame& window) { window.ShowBarsAsSet(is_in_full_screen_); });
  connect(router_, &CommandRouter::MessageWanted, this,
          [this](const QString& text) { statusBar()->showMessage(text, 5000); });
  connect(router_, &CommandRouter::HasRun, this, &CMainFrame::RefreshState);
  auto* refresh = new QTimer(this);
  connect(refresh, &QTimer::timeout, this, &CMainFrame::RefreshState);
  refresh->start(250);
}

CMainFrame::~CMainFrame() {
  // Windows that close from here on must not use the main window any more.
  disconnect(windows_, nullptr, this, nullptr);
  main_frame = nullptr;
  // Document windows use the services until they are destroyed, so the services are cleared last.
  delete tabs_;
  for (ChildFrame* window : windows_->all()) delete window;
  WriteLog("close utility windows");
  utility_windows_.reset();
  services_.Clear();
  WriteLog("finshed main destructor");
}

void CMainFrame::AddRouter() {
  router_ = new CommandRouter(
      [this] {
        std::vector<CommandTable*> route;
        if (ChildFrame* frame = windows_->active(); frame && frame->HasDocument()) {
          route = frame->GetCommandRoute();
          route.push_back(&commands(frame->kind()));
        }
        route.push_back(&commands_);
        return route;
      },
      this);
  router_->why_unknown = [this](int command) { return WhyUnknown(command); };
  router_->active_window = [this] { return windows_->active(); };
}

QString CMainFrame::WhyUnknown(int command) {
  const auto lacks = [&](DocumentKind kind, const QString& none, const QString& behind) {
    if (!commands(kind).Find(command)) return QString();
    const bool is_open = std::ranges::count(windows_->all(), kind, &ChildFrame::kind) > 0;
    return is_open ? behind : none;
  };
  for (const QString& reason : {lacks(DocumentKind::kTranscript, tr("No transcript is open."),
                                      tr("Go to a transcript first.")),
                                lacks(DocumentKind::kDictionary, tr("No dictionary is open."),
                                      tr("Go to a dictionary first.")),
                                lacks(DocumentKind::kNotes, tr("No steno notes are open."),
                                      tr("Go to steno notes first."))}) {
    if (!reason.isEmpty()) return reason;
  }
  return tr("Nothing is open that can do this.");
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
  commands_.On(cmd::kCustomizeToolbars, [this] { tool_bars_->Customize(); }).WhyNot([this] {
    return is_in_full_screen_ ? tr("The full screen has no toolbars.") : QString();
  });
  AddStatusBar();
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

void CMainFrame::ShowServerMessage(std::string_view text, std::string_view from,
                                   const QColor& color) {
  last_server_message_ = from.empty() ? std::string(text) : std::string(from) + ": " += text;
  // Only the length is logged: what people write to each other is private.
  WriteLog("SRV: message of " + std::to_string(text.size()) + " characters");
  emit ServerMessage(std::string(text), std::string(from), color);
  RefreshInfoBar();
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

void CMainFrame::AddWindowBar(DocumentKind kind, WindowBar bar) {
  if (bar.command != 0) {
    commands(kind)
        .On(bar.command,
            [this, setting = bar.setting] {
              setting() = !setting();
              ShowBarsAsSet();
            })
        .CheckedIf(bar.setting);
  }
  windows_->AddBar(kind, std::move(bar));
}

void CMainFrame::ShowBarsAsSet() {
  for (const SwitchedBar& switched : switched_bars_) {
    if (switched.bar != statusBar()) switched.bar->setVisible(switched.setting());
  }
  const bool wants_status = GetUserSet().settings.display.status_bar && !is_in_full_screen_;
  statusBar()->setVisible(wants_status || !trouble().isEmpty());
  for (ChildFrame* window : windows_->all()) window->ShowBarsAsSet(is_in_full_screen_);
}

void CMainFrame::ToggleFullScreen() {
  is_in_full_screen_ = !is_in_full_screen_;
  const bool on = is_in_full_screen_;
  const std::vector<ChildFrame*> frames = windows_->all();
  const auto transcript = std::ranges::find_if(frames, &ChildFrame::transcript);
  if (on && transcript != frames.end()) (*transcript)->showMaximized();
  // A maximised document window puts its title into the menu bar. If the bar were hidden, the
  // window would get a title bar of its own, so the bar only loses its height.
  menuBar()->setMaximumHeight(on ? 0 : QWIDGETSIZE_MAX);
  if (on) {
    place_outside_ = GetPlace();
    tool_bars_->Hide();
    setWindowState(windowState() | Qt::WindowFullScreen);
  } else {
    setWindowState(windowState() & ~Qt::WindowFullScreen);
    tool_bars_->ShowAgain();
    tool_bars_->TakeFromUser();  // another user may have been loaded meanwhile
  }
  ShowBarsAsSet();
}

/// Shows the key that ends full screen, since there is no menu in which to look it up.
void CMainFrame::TellWayOutOfFullScreen() {
  constexpr int kTimeToRead = 5000;
  const QString key = ShortcutOf(cmd::kFullScreen);
  if (!is_in_full_screen_ || key.isEmpty()) return;
  QToolTip::showText(mapToGlobal(QPoint(width() / 2, 0)), tr("%1 leaves the full screen").arg(key),
                     this, {}, kTimeToRead);
}

void CMainFrame::ApplySettings() {
  GetUserSet().RebuildDerived();
  QApplication::setFont(InterfaceFont());
  if (!is_in_full_screen_) tool_bars_->TakeFromUser();
  ShowBarsAsSet();
  tabs_->Refresh();
  emit SettingsChanged();
  RefreshState();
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

// --- Place and end

void CMainFrame::RestorePlace() {
  const std::string text = GetUserSet().profile.ReadText(kSection, kPlace);
  const QStringList numbers = QString::fromStdString(text).split(',');
  const auto number = [&numbers](int index) { return numbers[index].toInt(); };
  QRect place;
  if (numbers.size() == 10) place.setCoords(number(6), number(7), number(8) - 1, number(9) - 1);
  // The saved place may be on a screen that isn't connected now. Then the window gets a default
  // place.
  const QScreen* screen = QApplication::screenAt(place.center());
  if (screen && place.width() >= minimumSizeHint().width()) {
    const QRect free = BelowTitleBar(screen->availableGeometry());
    place.setSize(place.size().boundedTo(free.size()));
    setGeometry(MoveInside(place, free));
    if (number(1) == kShownMaximized) setWindowState(Qt::WindowMaximized);
    return;
  }
  const QRect free = QApplication::primaryScreen()->availableGeometry();
  place.setSize(QSize(1280, 860).boundedTo(free.size() * 9 / 10));
  place.moveCenter(free.center());
  setGeometry(place);
  setWindowState(Qt::WindowMaximized);
}

QString CMainFrame::GetPlace() const {
  const QRect place = normalGeometry();
  return QString("0,%1,-1,-1,-1,-1,%2,%3,%4,%5")
      .arg(isMaximized() ? kShownMaximized : kShownNormal)
      .arg(place.left())
      .arg(place.top())
      .arg(place.right() + 1)
      .arg(place.bottom() + 1);
}

void CMainFrame::SavePlace() {
  // In full screen the place from before it is saved: the window manager takes a while to restore
  // the window, so GetPlace would be wrong.
  const QString text = is_in_full_screen_ ? place_outside_ : GetPlace();
  if (is_in_full_screen_) ToggleFullScreen();
  WriteLog("save toolbars");
  tool_bars_->Save();
  tool_bars_->GiveToUser();
  WriteLog("save window state");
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
  // The other program waits until this call returns, so the files are opened afterwards.
  QTimer::singleShot(0, this, [this, files] { emit FilesDropped(files); });
}

}  // namespace quorvex
