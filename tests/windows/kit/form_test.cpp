// Tests what dialogs are built of: bound values, refusals, sheets, large tables, and running them.

#include <QCheckBox>
#include <QLineEdit>
#include <QListWidget>
#include <QScrollBar>

#include <gmock/gmock.h>

#include "core/files/paths.h"
#include "dialog_ids/kit.h"
#include "string_ids/core.h"
#include "string_ids/kit.h"
#include "support/scripted_prompts.h"
#include "windows/kit/dialog_sheet.h"
#include "windows/kit/new_user_wizard.h"
#include "windows/kit/row_table.h"
#include "windows/kit/window_prompts.h"
#include "windows/kit/word_fields.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

enum Id { kName = 10, kLeft, kMiddle, kRight, kUnits, kInches, kInk, kBold, kRows };

constexpr DialogOption kWords[] = {{"words", "yes"}};
constexpr DialogOption kItems[] = {{"items", "Inches|Twips"}};
constexpr DialogOption kTable[] = {{"columns", "Steno|Text"}, {"select", "many"}, {"rows", "60"}};
constexpr DialogControl kControls[] = {
    {ControlKind::kEdit, kName, "", kWords},    {ControlKind::kRadio, kLeft, "Left"},
    {ControlKind::kRadio, kMiddle, "Middle"},   {ControlKind::kRadio, kRight, "Right"},
    {ControlKind::kChoice, kUnits, "", kItems}, {ControlKind::kDecimal, kInches},
    {ControlKind::kColor, kInk, "Ink"},         {ControlKind::kCheck, kBold, "Bold"},
    {ControlKind::kListing, kRows, "", kTable},
};
constexpr DialogTemplate kDialog{1, "Test", "Test", kControls};
constexpr DialogTemplate kPage{2, "Page", "Page", kControls, true};

enum class Side { kLeft, kMiddle, kRight, kUnheardOf };

class Form : public testing::Test {
 protected:
  FreshUser fresh_;
  CDialogExt dialog_{kDialog};
};

TEST_F(Form, BindsEnumsChoicesNumbersColoursAndBits) {
  Side side = Side::kMiddle;
  int units = 1;
  double inches = 0.5;
  Color ink = 0x0000FF;
  unsigned style = 0b101;
  dialog_.Bind(kLeft, side);
  dialog_.BindChoice(kUnits, units, {1440, 1});
  dialog_.Bind(kInches, inches);
  dialog_.Bind(kInk, ink);
  dialog_.BindFlag(kBold, style, 0b100);
  EXPECT_TRUE(dialog_.IsChecked(kMiddle));
  EXPECT_EQ(dialog_.GetText(kUnits), "Twips");
  EXPECT_EQ(dialog_.GetDecimal(kInches), 0.5);
  EXPECT_EQ(dialog_.GetNumber(kInk), 0x0000FF);

  dialog_.SetChecked(kRight);
  dialog_.SetNumber(kUnits, 0);
  dialog_.SetDecimal(kInches, 1.25);
  dialog_.SetNumber(kInk, 0x123456);
  dialog_.SetChecked(kBold, false);
  dialog_.accept();
  EXPECT_EQ(std::tuple(side, units, inches, ink, style),
            std::tuple(Side::kRight, 1440, 1.25, 0x123456u, 1u));

  // Values that the controls can't show must survive OK.
  side = Side::kUnheardOf;
  units = 570;
  dialog_.ShowValues();
  dialog_.accept();
  EXPECT_EQ(std::tuple(side, units), std::tuple(Side::kUnheardOf, 570));
}

TEST_F(Form, TellsTheUsersChangesFromItsOwn) {
  int changes = 0;
  dialog_.OnUserChange(kBold, [&] { ++changes; });
  dialog_.EnableWhen(kInk, [&] { return dialog_.IsChecked(kBold); });
  dialog_.SetChecked(kBold);
  EXPECT_EQ(changes, 0);
  EXPECT_TRUE(dialog_.Control<>(kInk).isEnabled());
  dialog_.Control<QCheckBox>(kBold).click();
  EXPECT_EQ(changes, 1);
  EXPECT_FALSE(dialog_.Control<>(kInk).isEnabled());
}

TEST_F(Form, ARefusedValueKeepsTheDialogOpenAndStoresNothing) {
  WindowPrompts prompts;
  Prompts::Replacement use(prompts);
  std::u16string name;
  dialog_.Bind(kName, name);
  dialog_.Require(
      kName, [&] { return dialog_.GetWideText(kName) != u"Łódź"; }, str::kNotFound);
  dialog_.show();
  dialog_.SetText(kName, u"Łódź");
  WhenOpen([](QDialog& alert) {
    EXPECT_EQ(dynamic_cast<CDialogExt&>(alert).GetWideText(dlg::alert::kText),
              u"\"Łódź\" not found.");
    alert.reject();
  });
  dialog_.accept();
  EXPECT_TRUE(dialog_.isVisible());
  EXPECT_EQ(name, u"");
  dialog_.SetText(kName, u"Nguyễn");
  dialog_.accept();
  EXPECT_FALSE(dialog_.isVisible());
  EXPECT_EQ(name, u"Nguyễn");
}

TEST_F(Form, TextOfTheCodePageTakesNoOtherLetters) {
  ScriptedPrompts prompts;
  std::string setting = "Lodz";
  dialog_.Bind(kName, setting);
  dialog_.show();
  dialog_.SetText(kName, u"Łódź");
  dialog_.accept();
  EXPECT_TRUE(dialog_.isVisible());
  EXPECT_EQ(setting, "Lodz");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kLettersNotStorable));
}

TEST_F(Form, NamesKeepLettersThatTheCodePageLacks) {
  std::string stored = "C:\\" + PathText("Łódź");
  const std::string before = stored;
  dialog_.BindName(kName, stored);
  EXPECT_EQ(dialog_.GetWideText(kName), u"C:\\Łódź");
  dialog_.StoreValues();
  EXPECT_EQ(stored, before);

  WindowPrompts prompts;
  WhenOpen([](QDialog& box) {
    dynamic_cast<CDialogExt&>(box).SetText(dlg::ask_for_text::kText, u"Nguyễn");
    box.accept();
  });
  ASSERT_TRUE(prompts.AskForName(str::kEnterFileName, stored));
  EXPECT_EQ(stored, PathText("Nguyễn"));
  EXPECT_THAT(OfferShortNames(PathText("Łukasz Żak")),
              ElementsAre(PathText("Łukasz"), PathText("ŁukaszŻ"), PathText("ŁŻak")));
}

TEST_F(Form, ALargeTableAsksOnlyForRowsInSightAndShrinksToFit) {
  int rows = 300'000;
  int asked = 0;
  auto& table = dialog_.Control<RowTable>(kRows);
  table.SetSource({.count = [&] { return rows; },
                   .text = [&](int row, int) -> AnyText {
                     EXPECT_LT(row, rows);
                     ++asked;
                     return std::to_string(row);
                   }});
  EXPECT_THAT(FindFaultsOnLaptop(dialog_), IsEmpty());
  dialog_.SetNumber(kRows, 250'000);
  dialog_.grab();
  EXPECT_GT(table.verticalScrollBar()->value(), 249'000);
  EXPECT_LT(asked, 2000);
  PressKey(&table, Qt::Key_Home);
  EXPECT_EQ(dialog_.GetNumber(kRows), 0);
  PressKey(&table, Qt::Key_End);
  EXPECT_EQ(dialog_.GetNumber(kRows), 299'999);

  dialog_.SetSelectedRows(kRows, {3, 4, 9, 250'000});
  rows = 10;
  dialog_.grab();
  table.Refresh();
  EXPECT_THAT(dialog_.GetSelectedRows(kRows), ElementsAre(3, 4, 9));
  dialog_.hide();
}

TEST_F(Form, WordFieldsGetTheServicesOfAHigherFolder) {
  std::vector<QWidget*> served;
  SetWordServices([&](QWidget& field) { served.push_back(&field); });
  CDialogExt dialog(kDialog);
  SetWordServices({});
  EXPECT_THAT(served, ElementsAre(&dialog.Control<>(kName)));
}

TEST(Sheet, PagesSaveWhenLeftAndMayRefuseThat) {
  FreshUser fresh;
  std::string name = "Smith";
  std::string unseen = "kept";
  DialogSheet sheet;
  auto& never_opened = sheet.AddPage<DialogPage>(kPage);
  auto& first = sheet.AddPage<DialogPage>(kPage);
  auto& second = sheet.AddPage<DialogPage>(kPage);
  never_opened.Bind(kName, unseen);
  never_opened.SetText(kName, "lost");
  first.Bind(kName, name);
  first.Require(kName, [&] { return !first.GetText(kName).empty(); });
  second.Bind(kName, name);
  sheet.SetActivePage(1);
  sheet.saved_layout().zoom = 15000;
  sheet.show();
  EXPECT_EQ(second.Control<>(kName).font(), sheet.font());

  first.SetText(kName, "");
  sheet.SetActivePage(2);
  sheet.accept();
  EXPECT_EQ(sheet.active_page(), &first);
  EXPECT_TRUE(sheet.isVisible());

  first.SetText(kName, "Jones");
  sheet.SetActivePage(2);
  EXPECT_EQ(sheet.active_page(), &second);
  EXPECT_EQ(second.GetText(kName), "Jones");
  second.SetText(kName, "Miller");
  sheet.accept();
  EXPECT_EQ(name, "Miller");
  EXPECT_EQ(unseen, "kept");
}

TEST(RunDialog, EndsAsCancelledWhenItsWindowGoesAway) {
  FreshUser fresh;
  auto window = std::make_unique<QWidget>();
  auto* view = new QWidget(window.get());
  window->show();
  CDialogExt dialog(kDialog, view);
  WhenOpen([&](QDialog&) {
    WhenOpen([&](QDialog&) { window.reset(); });
    EXPECT_FALSE(RunDialog(CDialogExt(kDialog, &dialog)));
  });
  EXPECT_FALSE(RunDialog(dialog));
  EXPECT_FALSE(dialog.isVisible());

  // The user presses OK, but the window is deleted before `RunDialog` returns.
  window = std::make_unique<QWidget>();
  WhenOpen([&](QDialog& shown) {
    shown.accept();
    window.reset();
  });
  EXPECT_FALSE(RunDialog(CDialogExt(kDialog, window.get())));
}

}  // namespace
}  // namespace quorvex
