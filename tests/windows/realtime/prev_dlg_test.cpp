#include "windows/realtime/prev_dlg.h"

#include <QImage>
#include <QMainWindow>
#include <QMenuBar>
#include <QPixmap>

#include <gtest/gtest.h>

#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "windows/frame/free_place.h"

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
  // Each cell is 20 pixels wide and high. Only text has a black background, not its indent.
  const auto is_black = [&captions](int column, int row) {
    return captions.pixelColor(column * 20 + 1, row * 20 + 1).rgb() == QColor(Qt::black).rgb();
  };
  EXPECT_FALSE(is_black(4, 14));
  EXPECT_TRUE(is_black(5, 14));
  EXPECT_TRUE(is_black(1, 15));

  live.sends_output = false;
  EXPECT_NE(picture(), captions);
}

TEST(CaptionPreview, OpensOverTheDocumentsOrWhereTheUserLeftIt) {
  CUserSet user;
  RealtimeOutputs outputs(user);
  QMainWindow main_window;
  main_window.menuBar()->addMenu("File");
  auto* documents = new QWidget;
  main_window.setCentralWidget(documents);
  main_window.resize(700, 500);
  main_window.show();
  const auto open = [&] {
    auto window = std::make_unique<CPrevDlg>(
        outputs, user, [] { return CPrevDlg::Live(); }, &main_window);
    window->TakeFirstPlace(
        {{documents->mapToGlobal(QPoint()), documents->size()}, Qt::AlignTop | Qt::AlignRight});
    window->show();
    return window;
  };
  const auto first = open();
  EXPECT_TRUE(
      QRect(documents->mapToGlobal(QPoint()), documents->size()).contains(first->geometry()));
  first->setGeometry(50, 60, 620, 440);
  EXPECT_EQ(open()->geometry(), QRect(50, 60, 620, 440));
}

}  // namespace
}  // namespace quorvex
