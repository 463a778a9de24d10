#include <QLabel>
#include <QStatusBar>
#include <stdexcept>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/resources.h"
#include "windows/frame/command_router.h"
#include "windows/frame/pump.h"
#include "windows/frame/window_commands.h"
#include "windows/kit/run_dialog.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

// Command ids that the program itself doesn't use.
constexpr int kOwn = 40001;
constexpr int kOther = 40002;

struct Running : ProgramRun {
  ChildFrame* Open(const char* name) { return frame.windows().Open(home / name); }
  std::size_t CountWindows() const { return frame.windows().all().size(); }

  CMainFrame& Start() {
    if (!StartAll()) throw std::runtime_error("The program doesn't start.");
    return *app.frame();
  }

  CMainFrame& frame = Start();
  CommandRouter& router = frame.router();
  WindowCommands<> transcripts{frame, DocumentKind::kTranscript};
};

/// Runs a dialog that calls `meanwhile` and closes a few turns of the event loop later.
void UnderADialog(const std::function<void()>& meanwhile) {
  QDialog dialog;
  WhenOpen([&](QDialog& open) {
    meanwhile();
    for (int turn = 0; turn < 5; ++turn) QApplication::processEvents();
    open.accept();
  });
  RunDialog(dialog);
}

TEST(WindowCommands, ActOnTheActiveWindowOfTheirKind) {
  Running run;
  std::vector<std::string> done;
  run.transcripts.On(kOwn, [&](ChildFrame& window) { done.push_back(window.path().stem()); })
      .WhyNot([](ChildFrame& window) { return QString(window.path().stem() == "No" ? "no" : ""); });
  EXPECT_EQ(run.router.GetState(kOwn).why_not, "No transcript is open.");
  for (const char* name : {"Smith.qvx", "No.qvx", "Jones.qvx"}) {
    run.Open(name);
    run.router.Run(kOwn);
  }
  EXPECT_THAT(done, ElementsAre("Smith", "Jones"));
}

TEST(WindowCommands, HaveOneHandlerEach) {
  Running run;
  CommandTable table;
  table.On(5, [] {});
  table.OnRange(10, 20, [](int) {});
  EXPECT_THROW(table.On(5, [] {}), std::logic_error);
  EXPECT_THROW(table.On(20, [] {}), std::logic_error);
  EXPECT_THROW(table.OnRange(1, 5, [](int) {}), std::logic_error);
  EXPECT_THROW(table.OnRange(15, 25, [](int) {}), std::logic_error);

  // If a window handled a command itself, it would hide the handler that a part of the program has
  // added.
  for (CommandTable* own : run.Open("Smith.qvx")->GetCommandRoute()) {
    for (const CommandInfo& command : AllCommands()) {
      EXPECT_FALSE(own->Find(command.id) &&
                   run.frame.commands(DocumentKind::kTranscript).Find(command.id))
          << command.name;
    }
  }
}

TEST(WindowCommands, FindTheirWindowAgainAfterADialog) {
  Running run;
  const struct {
    const char* name;
    std::function<void()> close;
  } cases[] = {
      {"a stroke", [&] { run.frame.host().RunCommand(cmd::kClose); }},
      {"a macro", [&] { run.router.Run(cmd::kClose); }},
      {"anybody", [&] { EXPECT_FALSE(run.frame.windows().CloseAll()); }},
  };
  std::function<void()> close;
  run.transcripts.On(kOwn, [&](ChildFrame& window) {
    const QPointer<ChildFrame> alive(&window);
    UnderADialog(close);
    EXPECT_TRUE(alive && window.transcript());
  });
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    close = c.close;
    run.Open("Smith.qvx");
    EXPECT_TRUE(run.router.Run(kOwn));
    EXPECT_TRUE(run.Wait([&] { return run.CountWindows() == 0; }));
  }
}

TEST(PostedCommands, CloseNoTranscriptUnderTheProgramsDialogs) {
  Running run;
  for (const int command : {cmd::kGoTo, cmd::kCreateAscii, cmd::kReadBlock}) {
    SCOPED_TRACE(CommandName(command).toStdString());
    run.Open("Smith.qvx");
    WhenOpen([&](QDialog& dialog) {
      run.frame.host().RunCommand(cmd::kClose);
      for (int turn = 0; turn < 5; ++turn) QApplication::processEvents();
      EXPECT_EQ(run.CountWindows(), 1U);
      dialog.accept();
      if (dialog.isVisible()) dialog.reject();  // OK is refused if there's no block to read
    });
    EXPECT_TRUE(run.router.Run(command));
    EXPECT_TRUE(run.Wait([&] { return run.CountWindows() == 0; }));
  }
}

TEST(PostedCommands, RunUnderADialogUnlessTheyCloseWindows) {
  Running run;
  run.Open("Smith.qvx");
  std::vector<std::size_t> windows_seen;
  run.frame.commands().On(kOther, [&] { windows_seen.push_back(run.CountWindows()); });
  run.frame.commands().On(kOwn, [&] {
    UnderADialog([&] {
      for (const int command : {kOther, cmd::kClose, kOther}) run.router.Post(command);
    });
    EXPECT_THAT(windows_seen, ElementsAre(1));
  });
  run.router.Run(kOwn);
  ASSERT_TRUE(run.Wait([&] { return windows_seen.size() == 2; }));
  EXPECT_EQ(windows_seen.back(), 0U);
}

TEST(Exceptions, AreToldAndEndNothingElse) {
  Running run;
  run.Open("Smith.qvx");
  run.transcripts.On(kOwn, [](ChildFrame&) { throw std::runtime_error("link loop"); });
  EXPECT_FALSE(run.router.Run(kOwn));
  int turns = 0;
  run.frame.pump().AddStep("Slipping", [] { throw std::runtime_error("no permission"); });
  run.frame.pump().AddStep("Counting", [&] { ++turns; });
  ASSERT_TRUE(run.Wait([&] { return turns > 5; }));
  const auto tells = [](const char* reason) {
    return testing::Field(&ScriptedPrompts::Question::text, HasSubstr(reason));
  };
  EXPECT_THAT(run.prompts.questions(), ElementsAre(tells("link loop"), tells("no permission")));
  EXPECT_THAT(run.home.Read("docs/QuorvexCAT.log"), HasSubstr("Slipping failed. no permission"));
  EXPECT_TRUE(run.router.Run(cmd::kClose));
  EXPECT_EQ(run.CountWindows(), 0U);
}

TEST(StatusBar, ComesBackAsLongAsThereIsTrouble) {
  QString trouble;
  Running run;
  run.frame.AddTroubleReport([&] { return trouble; });
  GetUserSet().settings.display.status_bar = false;
  run.frame.ApplySettings();
  EXPECT_TRUE(run.frame.statusBar()->isHidden());
  trouble = "COM1: no answer";
  const auto* label = run.frame.findChild<QLabel*>("Trouble");
  ASSERT_TRUE(run.Wait([&] { return label->isVisible(); }));
  EXPECT_EQ(label->text(), trouble);
  trouble.clear();
  EXPECT_TRUE(run.Wait([&] { return run.frame.statusBar()->isHidden(); }));
}

TEST(StatusBar, KeepsAwayWhatTheUserHasReadAndClickedAway) {
  QString trouble = "COM1: no answer";
  const auto report = [] { return QString("Counsel lacks the end of Smith"); };
  Running run;
  run.frame.AddTroubleReport([&] { return trouble; });
  run.frame.AddTroubleReport(report, true);
  const auto shows = [&](const QString& text) {
    return run.Wait([&] { return run.frame.trouble() == text; });
  };
  const auto click = [label = run.frame.findChild<QLabel*>("Trouble")] {
    const QPointF at = label->geometry().center();
    QMouseEvent event(QEvent::MouseButtonPress, at, at, Qt::LeftButton, Qt::LeftButton, {});
    QApplication::sendEvent(label->parentWidget(), &event);
  };
  ASSERT_TRUE(shows(trouble + '\n' + report()));
  click();
  trouble.clear();
  ASSERT_TRUE(shows(report())) << "it stood behind the other";
  click();
  ASSERT_TRUE(shows(""));
  run.frame.AddTroubleReport(report, true);  // as at the next start
  trouble = "COM2: no answer";
  EXPECT_TRUE(shows(trouble));
}

TEST(WindowBars, FollowTheirSettingAndGoBeforeTheDocument) {
  bool wanted = true;
  Running run;
  QPointer<QWidget> bar;
  run.frame.AddWindowBar(DocumentKind::kTranscript,
                         {.edge = Qt::RightEdge,
                          .make = [&](ChildFrame&) { return (bar = new QLabel("notes")).data(); },
                          .setting = [&]() -> bool& { return wanted; },
                          .command = kOwn});
  ChildFrame* window = run.Open("Smith.qvx");
  EXPECT_TRUE(bar->isVisible());
  ASSERT_NE(window->focusWidget(), nullptr);
  EXPECT_TRUE(window->focusWidget()->isVisible());
  EXPECT_TRUE(run.Wait([&] { return !window->GetCaretLine().isEmpty(); }));
  run.frame.ToggleFullScreen();
  EXPECT_FALSE(bar->isVisible());
  run.frame.ToggleFullScreen();
  EXPECT_TRUE(bar->isVisible());
  run.router.Run(kOwn);
  EXPECT_FALSE(bar->isVisible() || wanted);
  EXPECT_TRUE(window->CloseWindow());
  EXPECT_TRUE(bar.isNull());
}

}  // namespace
}  // namespace quorvex
