#include <QListWidget>

#include <gtest/gtest.h>

#include "dialog_ids/editor_bars.h"
#include "windows/editor/page_box/box_line_dialog.h"
#include "windows/editor/page_box/measure_dialog.h"
#include "windows/editor/page_box/text_box_dialog.h"
#include "windows/editor/paragraphs/by_line_dialog.h"
#include "windows/editor/paragraphs/tabs_dialog.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

class FormatDialogs : public testing::Test {
 protected:
  FreshUser fresh;
};

TEST_F(FormatDialogs, APresetBoxIsChangedLineByLine) {
  constexpr int kFederalShort = 4;
  CTextBoxDlg dialog(nullptr);
  EXPECT_EQ(FindFaultsOnLaptop(dialog), std::vector<std::string>());
  dialog.show();
  dialog.Control<QListWidget>(dlg::text_box_setup::kPresets).setCurrentRow(kFederalShort);
  EXPECT_EQ(dialog.lines().left, 2);
  Press(dialog, "&L");
  EXPECT_EQ(dialog.lines().left, 0);
  EXPECT_EQ(dialog.lines().header, 1);
}

TEST_F(FormatDialogs, ThePreviewFollowsAMeasureAndItsCancel) {
  Measure measure{100};
  std::string previews;
  CMeasureDlg dialog(
      measure, {}, [&] { previews += measure.ToText() + ' '; }, nullptr);
  dialog.show();
  Press(dialog, "&Centimeters");
  PressKey(&dialog.Control(dlg::measure::kValue), Qt::Key_PageUp);
  dialog.reject();
  EXPECT_EQ(previews, "2.53 2.63 1.00 ");
}

TEST_F(FormatDialogs, EnterAddsATabStop) {
  PghFormatData format{.tab_stops = {720, 2880}};
  CTabsDlg dialog(format, nullptr);
  dialog.show();
  QWidget& column = dialog.Control(dlg::tab_stops::kColumn);
  TypeText(&column, "10");
  PressKey(&column, Qt::Key_Return);
  EXPECT_EQ(format.tab_stops, (decltype(format.tab_stops){720, 1440, 2880}));
  EXPECT_TRUE(dialog.isVisible());
}

TEST_F(FormatDialogs, LinkedBoxLinesShareThicknessButNotStyle) {
  PageLayout layout;
  layout.box_lines[0] = layout.box_lines[1] = {.thickness = 10, .orientation = 1, .lines = 1};
  CBoxLineDlg dialog(layout, 0, nullptr);
  dialog.show();
  Press(dialog, "&Double line, separation:");
  dialog.SetNumber(dlg::line_properties::kThickness, 30);
  dialog.accept();
  EXPECT_EQ(dialog.layout.box_lines[0].lines, 2);
  EXPECT_GT(dialog.layout.box_lines[0].separation, 0);
  EXPECT_EQ(dialog.layout.box_lines[1].lines, 1);
  EXPECT_EQ(dialog.layout.box_lines[1].thickness, 30);
}

TEST_F(FormatDialogs, ByLinesKeepTheBlanksOfTheirTemplates) {
  DocumentSettings settings = DefaultSettings().document;
  CByDlg dialog(settings, nullptr);
  dialog.SetNumber(dlg::by_line_formats::kSqFormat, kCenteredFormat);
  dialog.accept();
  EXPECT_EQ(settings.sq_by_pgh, kCenteredFormat);
  EXPECT_EQ(settings.qs_by_template, "Q     (By {M:) ");
}

}  // namespace
}  // namespace quorvex
