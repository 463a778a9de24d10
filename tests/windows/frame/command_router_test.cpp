#include "windows/frame/command_router.h"

#include <QAction>
#include <QApplication>
#include <QMenu>
#include <QMenuBar>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;

/// A view and a main window that record which commands they are asked to run.
struct Window {
  FreshUser user;
  CommandTable view, frame;
  std::vector<std::string> done;
  bool has_view = true;
  QString refusal;
  bool bold = false;
  CommandRouter router{[this] {
    return has_view ? std::vector{&view, &frame} : std::vector{&frame};
  }};

  Window() {
    view.On(cmd::kCopy, [this] { done.push_back("copy"); }).WhyNot([this] { return refusal; });
    view.On(cmd::kLetterkeys, [this] { bold = !bold; }).CheckedIf([this] { return bold; });
    frame.On(cmd::kCopy, [this] { done.push_back("copy of the main window"); });
    frame.OnRange(cmd::kMacro1, cmd::kMacro15, [this](int id) {
      done.push_back("macro " + std::to_string(id - cmd::kMacro1 + 1));
    });
  }

  QAction* ItemOf(QMenuBar& bar, const QString& menu, int command) {
    for (QAction* submenu : bar.actions()) {
      if (submenu->text() != menu) continue;
      emit submenu->menu()->aboutToShow();
      for (QAction* item : submenu->menu()->actions()) {
        if (item->data().toInt() == command) return item;
      }
    }
    return nullptr;
  }
};

TEST(CommandRouter, AsksTheViewFirst) {
  Window window;
  EXPECT_TRUE(window.router.Run(cmd::kCopy));
  // If the view has a command but can't run it now, the main window must not run it instead.
  window.refusal = "No text is marked.";
  EXPECT_FALSE(window.router.Run(cmd::kCopy));
  window.has_view = false;
  EXPECT_TRUE(window.router.Run(cmd::kCopy));
  EXPECT_TRUE(window.router.Run(cmd::kMacro1 + 4));
  EXPECT_FALSE(window.router.Run(cmd::kPaste));
  EXPECT_THAT(window.done, ElementsAre("copy", "copy of the main window", "macro 5"));
}

TEST(CommandRouter, RunsPostedCommandsLater) {
  Window window;
  window.router.Post(cmd::kCopy);
  EXPECT_THAT(window.done, ElementsAre());
  QApplication::processEvents();
  EXPECT_THAT(window.done, ElementsAre("copy"));
}

TEST(CommandRouter, SaysWhyACommandIsGrey) {
  Window window;
  window.refusal = "No text is marked.";
  QAction* action = window.router.GetAction(cmd::kCopy);
  EXPECT_FALSE(action->isEnabled());
  EXPECT_TRUE(action->toolTip().contains("No text is marked."));
  window.refusal.clear();
  window.router.RefreshActions();
  EXPECT_TRUE(action->isEnabled());

  window.router.Run(cmd::kLetterkeys);
  EXPECT_TRUE(window.router.GetAction(cmd::kLetterkeys)->isChecked());
}

TEST(CommandRouter, ShowsTheUsersKeysInMenus) {
  Window window;
  QMenuBar bar;
  window.router.FillMenuBar(bar, 109);
  KeyboardSettings& keyboard = window.user.user.settings.keyboard;
  const auto copy = static_cast<std::uint16_t>(cmd::kCopy);
  keyboard.standard_keys = {{Accelerator::kVirtualKey | Accelerator::kCtrl, 'O', copy}};
  keyboard.letter_keys = {{Accelerator::kVirtualKey, 'C', copy}};
  keyboard.letterkeys = false;
  EXPECT_EQ(window.ItemOf(bar, "&Edit", cmd::kCopy)->text(), "&Copy\tCtrl+O");
  keyboard.letterkeys = true;
  EXPECT_EQ(window.ItemOf(bar, "&Edit", cmd::kCopy)->text(), "&Copy\tC, Ctrl+O");
  keyboard.letter_keys.clear();
  keyboard.standard_keys.clear();
  EXPECT_EQ(window.ItemOf(bar, "&Edit", cmd::kCopy)->text(), "&Copy");
}

}  // namespace
}  // namespace quorvex
