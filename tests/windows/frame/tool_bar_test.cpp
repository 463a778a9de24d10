#include "windows/frame/tool_bar.h"

#include <QAction>

#include <gmock/gmock.h>

#include "windows/frame/command_router.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;

TEST(ToolBar, KeepsItsButtons) {
  CommandRouter router([] { return std::vector<CommandTable*>(); });
  CQvxToolBar bar(router);
  const std::string player = "00000080A880A780A980CA";  // of the default layouts
  bar.LoadLayout(player);
  EXPECT_TRUE(bar.isHidden());
  EXPECT_EQ(bar.actions().size(), 4);
  EXPECT_EQ(bar.SaveLayout(), player);

  // 80FA is of an older version.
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

}  // namespace
}  // namespace quorvex
