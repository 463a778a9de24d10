// Commands of the menus that need no document, or work with any.

#include <QMenu>
#include <QMenuBar>
#include <QStatusBar>
#include <QTimer>
#include <QWhatsThis>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/files/job_files.h"
#include "settings/user_set.h"
#include "windows/frame/about_dialog.h"
#include "windows/frame/command_router.h"
#include "windows/frame/document_tabs.h"
#include "windows/frame/help_pages.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/open_files.h"
#include "windows/frame/program_host.h"
#include "windows/frame/workspace.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

/// The commands that open a document, in the order of DocumentKind.
constexpr int kOpenCommands[] = {cmd::kOpenNotes, cmd::kOpenText, cmd::kOpenDictionary};

}  // namespace

void CMainFrame::AddMenus() {
  router_->FillMenuBar(*menuBar(), kMainMenu);
  router_->SetMenuList("recent-files", [this](QMenu& menu) {
    QList<QAction*> items;
    for (const QString& file : windows_->recent_files()) {
      const std::filesystem::path path = PathFromQt(file);
      const std::filesystem::path name = GetCaseOf(path.parent_path()) / path.filename();
      auto* item = new QAction(PathToQt(name).replace('&', "&&"), &menu);
      item->setIcon(CommandIcon(kOpenCommands[static_cast<std::size_t>(KindOfFile(path))]));
      item->setStatusTip(file);
      connect(item, &QAction::triggered, this, [this, path] { windows_->OpenDocumentFile(path); });
      items.append(item);
    }
    return items;
  });
  router_->SetMenuList("windows", [this](QMenu& menu) {
    QList<QAction*> items;
    for (ChildFrame* frame : windows_->all()) {
      if (frame->isHidden()) continue;
      auto* item = new QAction(frame->windowTitle().replace('&', "&&"), &menu);
      item->setCheckable(true);
      item->setChecked(frame == windows_->active());
      connect(item, &QAction::triggered, frame, [this, frame] { windows_->Activate(*frame); });
      items.append(item);
    }
    return items;
  });
}

void CMainFrame::AddFileCommands() {
  const auto add_open = [this](int command, DocumentKind kind) {
    commands_.On(command, [this, kind] { PickAndOpen(*windows_, kind); });
  };
  add_open(cmd::kOpenText, DocumentKind::kTranscript);
  add_open(cmd::kOpenDictionary, DocumentKind::kDictionary);
  add_open(cmd::kOpenNotes, DocumentKind::kNotes);
  commands_.On(cmd::kExit, [this] { close(); }).ClosesWindows();
}

void CMainFrame::AddWindowCommands() {
  const auto with_window = [this](int command, std::function<void(ChildFrame&)> run) -> Command& {
    return commands_.On(command, [this, run] { run(*windows_->active()); }).WhyNot([this] {
      return windows_->active() ? QString() : tr("No document is open.");
    });
  };
  with_window(cmd::kClose, [](ChildFrame& frame) { frame.CloseWindow(); }).ClosesWindows();
  with_window(cmd::kNewWindow, [this](ChildFrame& frame) { windows_->OpenAnother(frame); });
  with_window(cmd::kCascade, [this](ChildFrame&) { workspace_->cascadeSubWindows(); });
  with_window(cmd::kTile, [this](ChildFrame&) { workspace_->tileSubWindows(); });

  commands_
      .On(cmd::kFullScreen,
          [this] {
            constexpr std::chrono::milliseconds kTimeToFillScreen{500};
            ToggleFullScreen();
            QTimer::singleShot(kTimeToFillScreen, this, &CMainFrame::TellWayOutOfFullScreen);
          })
      .CheckedIf([this] { return is_in_full_screen_; });
  commands_.On(cmd::kUtilityWindow, [this] { SelectNextUtilityWindow(); });
  commands_
      .On(cmd::kDocumentTabs,
          [this] {
            bool& wanted = GetUserSet().settings.display.doc_tab;
            wanted = !wanted;
            tabs_->Refresh();
          })
      .CheckedIf([] { return GetUserSet().settings.display.doc_tab; });
  commands_
      .On(cmd::kLetterkeys,
          [] {
            bool& on = GetUserSet().settings.keyboard.letterkeys;
            on = !on;
            GetUserSet().BuildAcceleratorTables();
          })
      .CheckedIf([] { return GetUserSet().settings.keyboard.letterkeys; });
}

void CMainFrame::AddHelpCommands() {
  const auto add_page = [this](int command, std::function<std::filesystem::path()> find) {
    commands_.On(command, [find] { OpenInBrowser(find()); }).WhyNot([find] {
      return find().empty() ? tr("This document isn't installed.") : QString();
    });
  };
  add_page(cmd::kHelpTopics, [] { return FindHelpPage(); });
  add_page(cmd::kHelp, [this] {
    constexpr std::array<std::string_view, kDocumentKinds> kPages = {"writer", "edit",
                                                                     "dictionary"};
    const ChildFrame* window = windows().active();
    return window ? FindGuidePage(kPages[static_cast<std::size_t>(window->kind())])
                  : FindHelpPage();
  });
  OfferHelpInDialogs(*this);
  add_page(cmd::kDocumentation, [] { return FindDocumentation(""); });
  add_page(cmd::kNewChanges, [] { return FindDocumentation("../CHANGES.PDF"); });
  add_page(cmd::kTutorialMovies, [] { return FindDocumentation("Movies/index.html"); });
  commands_.On(cmd::kContextHelp, [] { QWhatsThis::enterWhatsThisMode(); });
  commands_.On(cmd::kAbout, [this] { RunDialog(CAboutDlg(this)); });
}

}  // namespace quorvex
