#include "windows/editor/virtual_realtime.h"

#include <gtest/gtest.h>

#include "windows/support/driver.h"

namespace quorvex {
namespace {

TEST(VirtualRealtime, FeedsStrokesOneByOneOrAllAtOnce) {
  const FreshUser user;
  int keyboard_given_back = 0;
  CVRDlg controls(nullptr, [&] { ++keyboard_given_back; });
  controls.Begin();
  EXPECT_FALSE(controls.TakeTurn()) << "a run begins paused";

  Press(controls, "&Next stroke");
  EXPECT_TRUE(controls.TakeTurn());
  EXPECT_FALSE(controls.TakeTurn()) << "one stroke for a click";

  Press(controls, "&Pause");
  EXPECT_TRUE(controls.TakeTurn() && controls.TakeTurn());
  Press(controls, "&Pause");
  EXPECT_FALSE(controls.TakeTurn());
  EXPECT_EQ(keyboard_given_back, 4);

  EXPECT_FALSE(controls.IsStopped());
  controls.close();
  EXPECT_TRUE(controls.IsStopped()) << "the close box ends the translation";
  controls.Begin();
  EXPECT_FALSE(controls.IsStopped() || controls.TakeTurn()) << "the next run begins anew";
}

}  // namespace
}  // namespace quorvex
