#include "windows/editor/box_line_edit.h"

#include <gtest/gtest.h>

namespace quorvex {
namespace {

BoxLine Line(BoxLineDirection direction, int x, int y, int length) {
  BoxLine line;
  line.x = x;
  line.y = y;
  line.length = length;
  line.orientation = static_cast<std::uint8_t>(direction);
  return line;
}

TEST(BoxLineEdit, NewLinesFitTheBox) {
  using enum BoxLineDirection;
  PageLayout layout;
  layout.box_lines = {Line(kDown, 1000, 500, 14000), Line(kDown, 10000, 500, 14000),
                      Line(kAcross, 1000, 500, 9000)};
  ASSERT_TRUE(AddBoxLine(layout, 2, kAcross));
  EXPECT_EQ(layout.box_lines[3], Line(kAcross, 1000, 500 + 1440, 9000));
  ASSERT_TRUE(AddBoxLine(layout, 0, kDown));
  EXPECT_EQ(layout.box_lines[4], Line(kDown, 1000 + 1440, 500, 14000));

  while (AddBoxLine(layout, 0, kDown)) {
  }
  EXPECT_NE(layout.box_lines.back().orientation, 0) << "all places are taken";
  const auto full = layout.box_lines;
  RemoveBoxLine(layout, 9);
  EXPECT_EQ(layout.box_lines.back(), BoxLine());
  EXPECT_EQ(layout.box_lines[8], full[8]);
  RemoveBoxLine(layout, 0);
  EXPECT_EQ(layout.box_lines[0], full[1]);
  EXPECT_EQ(layout.box_lines[7], full[8]);
}

}  // namespace
}  // namespace quorvex
