#include "windows/jobs/manager/jobs_dialog.h"

#include <QKeyEvent>
#include <QMenu>
#include <QMimeDatabase>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QScreen>
#include <QShortcut>
#include <QTabBar>
#include <QVBoxLayout>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/jobs.h"
#include "jobs/manager/job_texts.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "windows/frame/command_router.h"
#include "windows/frame/failures.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/virtual_keys.h"
#include "windows/jobs/manager/job_list.h"
#include "windows/kit/folder_browser.h"
#include "windows/kit/saved_places.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace dlg::file_manager;

constexpr int kJobsMenu = 492;
constexpr int kNumberedTabs = 9;
constexpr int kTabsWithKeys = 8;

std::string AskSystemForType(const std::string& extension) {
  const QMimeType type =
      QMimeDatabase().mimeTypeForFile("file." + NameToQt(extension), QMimeDatabase::MatchExtension);
  return type.isDefault() ? std::string() : FromQt(type.comment());
}

bool CanBeListed(const fs::path& folder) {
  std::error_code error;
  const fs::directory_iterator listing(folder, error);
  return !error;
}

}  // namespace

std::span<const CJobsDlg::Action> CJobsDlg::Actions() {
  static const Action kActions[] = {
      {&CJobsDlg::OnCopyTo, kCopyTo, cmd::kCopyJobs, "C"},
      {&CJobsDlg::OnMoveTo, kMoveTo, cmd::kMoveJobs, "M"},
      {&CJobsDlg::OnRename, kRename, cmd::kRenameJobs, "N"},
      {&CJobsDlg::OnDelete, kDelete, cmd::kDeleteJobs, "D"},
      {&CJobsDlg::OnZip, kZip, cmd::kZipJobs, "Z"},
      {&CJobsDlg::OnUnzip, kUnzip, cmd::kUnzipJobs, "U"},
      {&CJobsDlg::OnBackup, kBackup, cmd::kBackUpJobs, "B"},
      {&CJobsDlg::OnRestore, kRestore, 0, "R", false},
      {&CJobsDlg::OnOpen, kOpen, cmd::kOpenJobs, "O", false},
      {&CJobsDlg::OnTranslate, kTranslate, cmd::kTranslateJobs, "T"},
      {&CJobsDlg::OnPrint, kPrint, cmd::kPrintJobs, "I"},
      {&CJobsDlg::OnAscii, kAscii, cmd::kJobsToAscii, "A"},
      {&CJobsDlg::OnRevert, kRevert, cmd::kRevertJobs, "V"},
      {&CJobsDlg::OnProperties, kProperties, cmd::kJobProperties, "P"},
      {&CJobsDlg::OnSearch, kSearch, 0, "S"},
      {&CJobsDlg::OnSummary, kSummary, 0, ""},
      {&CJobsDlg::OnExplore, kExplore, 0, "EF", false},
      {&CJobsDlg::OnUser, kUser, 0, "W", false},
      {&CJobsDlg::OnSettings, kSettings, 0, "G", false},
  };
  return kActions;
}

CJobsDlg::CJobsDlg(CMainFrame& frame)
    : CDialogExt(dlg::kFileManager, &frame),
      frame_(frame),
      tabs_(new QTabBar),
      browse_key_(new QShortcut(this)),
      list_(new CJobList(folder_)) {
  SetCaptionIcon(cmd::kFileManagement);
  folder_.types.ask_system = AskSystemForType;
  AddList();
  Control(kStatus).setFocusPolicy(Qt::ClickFocus);
  auto& info = Control<QPlainTextEdit>(kInfo);
  info.setFrameShape(QFrame::NoFrame);
  info.viewport()->setAutoFillBackground(false);
  for (const Action& action : Actions()) OnClick(action.button, [this, &action] { Run(action); });
  connect(tabs_, &QTabBar::currentChanged, this, &CJobsDlg::SelectFolderTab);
  connect(tabs_, &QTabBar::tabBarClicked, this, [this](int index) {
    if (index == browse_tab() && index == tab_index_) SelectFolderTab(index);
  });
  connect(browse_key_, &QShortcut::activated, this, [this] { SelectFolderTab(browse_tab()); });
  connect(&frame, &CMainFrame::SavingUser, this, &CJobsDlg::KeepRectangle);
}

void CJobsDlg::AddList() {
  auto* place = new QWidget;
  auto* column = new QVBoxLayout(place);
  column->setContentsMargins({});
  column->setSpacing(0);
  column->addWidget(tabs_);
  column->addWidget(list_);
  place->setFocusProxy(list_);
  tabs_->setExpanding(false);
  tabs_->setFocusPolicy(Qt::NoFocus);
  SetCustomControl(kJobs, place);
  list_->on_current = [this] { ShowInformation(); };
  list_->on_key = [this](const QKeyEvent& event) { return OnKeyCommand(event); };
  list_->on_menu = [menu = frame_.router().MakeContextMenu(kJobsMenu, this)](const QPoint& at) {
    menu->popup(at);
  };
}

void CJobsDlg::Run(const Action& action) {
  if (is_busy_) return;
  // Recordings and exports come while the list is open, and a job may go. A command must not act on
  // the one that has taken its place.
  const bool has_current = folder_.Renew();
  list_->ResetView();
  if (!has_current || (action.needs_jobs && folder_.IsEmpty())) return;
  const QScopedValueRollback busy(is_busy_, true);
  RunOrTell(FromQt(caption()), [&] { (this->*action.run)(); });
  if (!isVisible()) return;
  activateWindow();
  list_->setFocus();
  list_->ShowCurrent();
}

// --- Showing and hiding

void CJobsDlg::ShowFileManager(const fs::path& file) {
  if (is_busy_) return;
  FillTabs();
  SelectFolderTab(0);
  if (!isVisible()) {
    RestoreRectangle();
    show();
  }
  if (!file.empty()) folder_.GoToJob(JobFileName::Of(file).job);
  list_->ShowCurrent();
  raise();
  activateWindow();
  list_->setFocus();
}

void CJobsDlg::RestoreRectangle() {
  const WindowRect kept = GetUserSet().settings.edit.files;
  if (kept.IsEmpty()) return;
  const QSize desktop = screen()->virtualSize();
  resize(QSize(kept.right - kept.left, kept.bottom - kept.top).boundedTo(desktop));
  MoveInside(*this, {PlaceOnScreen(kept.left, desktop.width()),
                     std::max(PlaceOnScreen(kept.top, desktop.height()),
                              BelowTitleBar(screen()->virtualGeometry()).top())});
}

void CJobsDlg::KeepRectangle() {
  if (!isVisible()) return;
  const QRect inside = geometry();
  GetUserSet().settings.edit.files = {inside.x(), inside.y(), inside.x() + inside.width(),
                                      inside.y() + inside.height()};
}

void CJobsDlg::done(int result) {
  KeepRectangle();
  CDialogExt::done(result);
}

// --- Folders

void CJobsDlg::FillTabs() {
  tab_folders_ = ListTabFolders(GetUserSet());
  const QSignalBlocker quiet(tabs_);
  while (tabs_->count() > 0) tabs_->removeTab(0);
  for (const std::string& name : tab_folders_) {
    const int number = tabs_->count() + 1;
    tabs_->addTab((number <= kNumberedTabs ? QString("&%1 ").arg(number) : QString()) +
                  ToQt(name).replace('&', "&&"));
  }
  // Its letter is that of "Backup", so it has the next number.
  tabs_->addTab(ResourceText(str::kBrowseDestination));
  browse_key_->setKey(tabs_->count() <= kTabsWithKeys
                          ? QKeySequence(QString("Alt+%1").arg(tabs_->count()))
                          : QKeySequence());
  SetItems(kDestination, ListDestinations(tab_folders_));
  SetNumber(kDestination, 0);
}

void CJobsDlg::SelectFolderTab(int index) {
  tab_index_ = index;
  {
    const QSignalBlocker quiet(tabs_);
    tabs_->setCurrentIndex(index);
  }
  fs::path folder = folder_.path();
  if (index != browse_tab()) {
    folder = GetUserSet().ResolveFolder(tab_folders_[index]);
  } else if (!BrowseForFolder(this, folder)) {
    return;
  }
  if (!CanBeListed(folder)) {
    ShowAlert(str::kNotFound, Buttons::kOk, PathText(folder));
    if (index != 0) return SelectFolderTab(0);
  }
  ListFolder(folder);
  list_->setFocus();
}

void CJobsDlg::ListFolder(const fs::path& folder) {
  folder_.ScanJobs(folder);
  SetText(kStatus, folder_.path());
  list_->ResetView();
}

void CJobsDlg::ShowInformation() {
  const std::u16string text = folder_.IsEmpty() ? u"" : DescribeJobRow(folder_, folder_.current());
  SetText(kInfo, ToQt(text).remove('\r'));
}

// --- Keys

std::optional<int> CJobsDlg::FindTabOfKey(int key) const {
  const int count = tabs_->count();
  if (key == Qt::Key_PageUp || key == Qt::Key_Left) return (tab_index_ + count - 1) % count;
  if (key == Qt::Key_PageDown || key == Qt::Key_Right) return (tab_index_ + 1) % count;
  if (key >= Qt::Key_1 && key < Qt::Key_1 + kTabsWithKeys) return key - Qt::Key_1;
  return std::nullopt;
}

bool CJobsDlg::OnKeyCommand(const QKeyEvent& event) {
  int key = event.key();
  if (key == Qt::Key_Delete || key == Qt::Key_Backspace) {
    Run(*std::ranges::find(Actions(), kDelete, &Action::button));
    return true;
  }
  if (!(event.modifiers() & (Qt::ControlModifier | Qt::ShiftModifier))) return false;
  // With Shift a digit comes as the sign above it.
  if (const int printed = VirtualKeyOf(event); printed >= '0' && printed <= '9') key = printed;
  if (const std::optional<int> tab = FindTabOfKey(key)) {
    if (*tab < tabs_->count()) SelectFolderTab(*tab);
    return true;
  }
  const auto action = std::ranges::find_if(Actions(), [key](const Action& each) {
    return std::ranges::count(std::string_view(each.keys), key) > 0;
  });
  if (action == Actions().end()) return false;
  const QScopedValueRollback typed(may_be_typed_, !(event.modifiers() & Qt::ControlModifier));
  Run(*action);
  return true;
}

}  // namespace quorvex
