#include "windows/realtime/prev_dlg.h"

#include <QImage>
#include <QPixmap>

#include <gtest/gtest.h>

#include "realtime/outputs.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

TEST(CaptionPreview, ShowsTheFirstOutput) {
  CUserSet user;
  user.settings.document.pgh_formats.front().right = 32 * kTwipsPerColumn;
  RealtimeOutputs outputs(user);
  CPrevDlg::Live live;
  CPrevDlg window(outputs, user, [&live] { return live; });
  window.resize(680, 340);
  const auto picture = [&window] { return window.grab().toImage(); };

  outputs.CreateOutput({.output_type = kOutCC});
  CaptionScreen& screen = outputs[0].screen();
  screen.SetLine("    Q.   Where were you?");
  screen.RollUp();
  screen.Append("At home. ");
  screen.Mark(kAttrItalic, kCaptionYellow);
  screen.Append("Caf\xE9 Luna");
  const QImage captions = picture();
  // Cells are 20 pixels wide and high. Only text stands on black, not its indent.
  const auto is_black = [&captions](int column, int row) {
    return captions.pixelColor(column * 20 + 1, row * 20 + 1).rgb() == QColor(Qt::black).rgb();
  };
  EXPECT_FALSE(is_black(4, 14));
  EXPECT_TRUE(is_black(5, 14));
  EXPECT_TRUE(is_black(1, 15));

  live.sends_output = false;
  EXPECT_NE(picture(), captions);
}

}  // namespace
}  // namespace quorvex
