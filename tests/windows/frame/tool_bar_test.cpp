#include "windows/frame/tool_bar.h"

#include <QAction>
#include <QListWidget>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/toolbars.h"
#include "windows/frame/command_router.h"
#include "windows/frame/tool_bar_dialog.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;

TEST(ToolBar, KeepsItsButtons) {
  CommandRouter router([] { return std::vector<CommandTable*>(); });
  CQvxToolBar bar(router);
  const std::string player = "00000080A880A780A980CA";  // one of the default layouts
  bar.LoadLayout(player);
  EXPECT_TRUE(bar.isHidden());
  EXPECT_EQ(bar.actions().size(), 4);
  EXPECT_EQ(bar.SaveLayout(), player);

  // 80FA is a command of an older version, which is dropped.
  bar.LoadLayout("010101E143000080FA80A2");
  EXPECT_EQ(bar.SaveLayout(), "010101E143000080A2");
  bar.LoadLayout("");
  EXPECT_FALSE(bar.isHidden());
  EXPECT_TRUE(bar.actions().empty());
}

TEST(ToolBar, ReadsWhateverIsStored) {
  EXPECT_EQ(ToolBarLayout::FromText("00"), (ToolBarLayout{false, false, false, {}}));
  EXPECT_EQ(ToolBarLayout::FromText("000101"), (ToolBarLayout{false, true, true, {}}));
  EXPECT_THAT(ToolBarLayout::FromText("01000080a2000080").commands, ElementsAre(0x80A2, 0));
}

TEST(ToolBar, KeepsWhatWasCustomizedWhenSettingsChange) {
  namespace id = dlg::customize_toolbars;
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  CMainFrame& frame = *run.app.frame();
  // The default layouts are in the settings too, so that they can be exported and restored.
  EXPECT_THAT(GetUserSet().settings.display.tools[0], testing::StartsWith("010101E143"));
  GetUserSet().settings.display.tools[4] = "0000000000E107";
  frame.ApplySettings();
  auto& bar = *frame.findChild<CQvxToolBar*>("ToolBar5");
  bool was_open = false;
  emit bar.CustomizeWanted();
  WhenOpen([&](QDialog& shown) {
    auto& dialog = dynamic_cast<CTBCustDlg&>(shown);
    auto& commands = dialog.Control<QListWidget>(id::kCommands);
    auto& buttons = dialog.Control<QListWidget>(id::kButtons);
    buttons.setCurrentRow(2);
    for (int i = 0; i < 2; ++i) {
      commands.setCurrentRow(1);
      Press(dialog, "&Add >>");  // disabled the second time
    }
    buttons.setCurrentRow(2);
    Press(dialog, "Move &up");
    Press(dialog, "&Visible");
    dialog.close();
    was_open = true;
  });
  ASSERT_TRUE(run.Wait([&] { return was_open; }));
  frame.ApplySettings();
  EXPECT_EQ(bar.GetLayout(), (ToolBarLayout{true, false, false, {cmd::kOpenText, cmd::kPrint}}));

  frame.ToggleFullScreen();
  frame.ApplySettings();
  EXPECT_TRUE(bar.isHidden());
  frame.ToggleFullScreen();
  EXPECT_FALSE(bar.isHidden());
}

}  // namespace
}  // namespace quorvex
