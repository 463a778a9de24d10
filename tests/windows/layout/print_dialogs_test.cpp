#include <QSpinBox>

#include <gmock/gmock.h>

#include "dialog_ids/print.h"
#include "windows/layout/print/multi_page_dialog.h"
#include "windows/layout/print/pdf_dialog.h"
#include "windows/layout/print/print_command_dialog.h"
#include "windows/layout/print/print_dialog.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

class PrintDialogs : public testing::Test, protected FreshUser {
 protected:
  static void Click(CDialogExt& dialog, int id) { dialog.Control<QAbstractButton>(id).click(); }

  PrintSettings settings = PrintSettings::OfNewUser();
};

TEST_F(PrintDialogs, ACommandNeedsItsNumberOrAnElement) {
  using namespace dlg::print_command;
  CPrtCmdDlg dialog;
  const auto choose = [&](PrintCommandId id) { dialog.SetNumber(kCommands, id - kPageBreak); };
  EXPECT_TRUE(dialog.CheckValues());
  choose(kBeginExcerpt);
  EXPECT_TRUE(dialog.CheckValues()) << "its pages count on";
  choose(kNewPageNumber);
  EXPECT_FALSE(dialog.CheckValues());
  dialog.SetNumber(kNumber, 5);
  EXPECT_TRUE(dialog.CheckValues());
  choose(kOmitElements);
  EXPECT_FALSE(dialog.CheckValues());
  dialog.SetChecked(kHeader);
  dialog.SetChecked(kPageBox);
  EXPECT_EQ(dialog.number(), 18);  // excludes the 5 typed for another command
  choose(kGraphicCommand);
  EXPECT_EQ(dialog.command(), kGraphicCommand);
  EXPECT_EQ(dialog.number(), 0);
}

TEST_F(PrintDialogs, OptionsKeepWithinTheirLimitsAndChangeWithOkOnly) {
  using namespace dlg::multi_page;
  CMultiOptDlg dialog(settings);
  dialog.SetNumber(kOrder, kTwoPages);
  dialog.SetNumber(kPresets, 3);
  Click(dialog, kSelect);
  for (const auto& [option, entered] : {std::pair{0, 9}, {14, 0}, {15, 7}, {15, -1}}) {
    dialog.SetNumber(kOption, option);
    dialog.Control<QSpinBox>(kValue).setValue(entered);
  }
  EXPECT_EQ(settings, PrintSettings::OfNewUser());
  dialog.accept();

  PrintSettings expected = PrintSettings::OfNewUser();
  ApplyPreset(expected, 3);
  expected.multi_ord = kTwoPages;
  expected.multi_ix_col = 7;
  expected.mp_line_height = 1;
  EXPECT_EQ(settings.multi_hdr_ftr, expected.multi_hdr_ftr);
  EXPECT_EQ(settings, expected);
}

TEST_F(PrintDialogs, APdfGetsItsPagesAndKindFromThePrintDialog) {
  PdfOptions options;
  CPDFDlg dialog(options, settings, "12A");
  WhenOpen([](QDialog& opened) {
    using namespace dlg::print;
    auto& print = dynamic_cast<CPrintDlg&>(opened);
    EXPECT_FALSE(print.Control(kCopies).isEnabled());
    Click(print, kCurrent);
    print.SetNumber(kKind, kPrintIndexOnly);
    print.accept();
  });
  Click(dialog, dlg::create_pdf::kImageOptions);
  WhenOpen([](QDialog& opened) {
    EXPECT_EQ(dynamic_cast<CPrintDlg&>(opened).GetText(dlg::print::kPages), "12A");
    opened.accept();
  });
  Click(dialog, dlg::create_pdf::kImageOptions);
  EXPECT_EQ(dialog.pages, "12A");
  EXPECT_EQ(settings.multi_print, kPrintIndexOnly);
}

}  // namespace
}  // namespace quorvex
