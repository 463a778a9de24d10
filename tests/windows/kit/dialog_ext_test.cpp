#include "windows/kit/dialog_ext.h"

#include <QCheckBox>
#include <QClipboard>
#include <QLineEdit>
#include <QListWidget>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QShortcutEvent>
#include <QSlider>
#include <optional>

#include <gtest/gtest.h>

#include "dialog_ids/editor_bars.h"
#include "windows/kit/customize_dialog.h"
#include "windows/kit/saved_places.h"
#include "windows/kit/text_prompt.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

constexpr int kPickList = 463;
constexpr int kList = 1188;

void ShowNow(QWidget& window) {
  window.show();
  QApplication::processEvents();
}

TEST(DialogExt, ValuesGoToControlsAndComeBackOnOk) {
  FreshUser fresh;
  int zoom = 120;
  std::int8_t anchored = 1;
  std::string name = "Smith & Sons";
  CDialogExt dialog(521);
  dialog.Bind(1201, zoom);
  dialog.Bind(1434, anchored);
  EXPECT_EQ(dialog.GetNumber(1201), 120);
  EXPECT_TRUE(dialog.IsChecked(1434));

  int changes = 0;
  dialog.OnChange(1201, [&] { ++changes; });
  dialog.SetNumber(1201, 90);
  dialog.SetChecked(1434, false);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(zoom, 120) << "before OK";
  dialog.accept();
  EXPECT_EQ(zoom, 90);
  EXPECT_EQ(anchored, 0);

  CDialogExt prompt(206);
  prompt.Bind(1000, name);
  EXPECT_EQ(prompt.Control<QLineEdit>(1000).text(), "Smith & Sons");
  prompt.SetText(1000, "other");
  prompt.reject();
  EXPECT_EQ(name, "Smith & Sons");
}

TEST(DialogExt, RadioButtonsAreOneNumber) {
  FreshUser fresh;
  CDialogExt dialog(213);
  dialog.SetNumber(1235, 2);
  EXPECT_TRUE(dialog.Control<QRadioButton>(1237).isChecked());
  EXPECT_EQ(dialog.GetNumber(1235), 2);
  EXPECT_TRUE(dialog.IsChecked(1237));
  EXPECT_FALSE(dialog.IsChecked(1236));
  dialog.SetChecked(1236);
  EXPECT_EQ(dialog.GetNumber(1235), 1);

  QShortcutEvent letter(dialog.Control<QRadioButton>(1237).shortcut(), 0);
  QApplication::sendEvent(&dialog.Control<>(1237), &letter);
  EXPECT_EQ(dialog.GetNumber(1235), 2) << "before an Enter that is typed ahead";
}

TEST(DialogExt, OpensAsTheUserLeftIt) {
  FreshUser fresh;
  QSize size;
  int list_height = 0;
  {
    CDialogExt dialog(kPickList);
    ShowNow(dialog);
    const QSize ok = dialog.Control<>(1).size();
    list_height = dialog.Control<>(kList).height();
    dialog.resize(dialog.width() * 2, dialog.height() + 100);
    QApplication::processEvents();
    size = dialog.size();
    EXPECT_EQ(dialog.Control<>(kList).height(), list_height + 100) << "the list grows";
    EXPECT_EQ(dialog.Control<>(1).size(), ok) << "the buttons don't";
  }
  CDialogExt again(kPickList);
  ShowNow(again);
  EXPECT_NEAR(again.width(), size.width(), 1);
  EXPECT_NEAR(again.height(), size.height(), 1);

  again.saved_layout().zoom = 20000;
  const QRect screen = again.screen()->availableGeometry();
  again.move(screen.bottomRight() - QPoint(again.width(), again.height()));
  const int text = again.fontMetrics().height();
  again.ApplySavedLayout();
  QApplication::processEvents();
  EXPECT_NEAR(again.fontMetrics().height(), 2 * text, 2);
  EXPECT_GT(again.height(), size.height());
  EXPECT_TRUE(screen.contains(again.frameGeometry())) << "its buttons stay in reach";
}

TEST(DialogExt, ItsWindowIsMadeWhereItWillStand) {
  struct Watched : CDialogExt {
    using CDialogExt::CDialogExt;
    bool event(QEvent* event) override {
      if (event->type() == QEvent::WinIdChange && !made_at) made_at = pos();
      return CDialogExt::event(event);
    }
    std::optional<QPoint> made_at;
  };
  FreshUser fresh;
  Watched dialog(kPickList);
  dialog.show();
  EXPECT_NE(dialog.pos(), QPoint());
  EXPECT_EQ(dialog.made_at, dialog.pos());

  QWidget in_the_corner;
  in_the_corner.setGeometry(0, 0, 20, 20);
  in_the_corner.show();
  CDialogExt larger(kPickList, &in_the_corner);
  larger.show();
  EXPECT_GE(larger.y(), 20) << "room for its title bar";
}

TEST(DialogExt, NonsenseInTheUserFileGivesAUsableDialog) {
  FreshUser fresh;
  for (const int value : {0, -1, 2'000'000'000}) {
    SCOPED_TRACE(value);
    DialogLayout& layout = fresh.user.GetDialogLayout(kPickList);
    layout = {.anchored = 1,
              .opacity = value,
              .zoom = value,
              .left = value,
              .top = value,
              .width_scale = value,
              .height_scale = value};
    CDialogExt dialog(kPickList);
    ShowNow(dialog);
    EXPECT_GE(dialog.width(), 160);
    EXPECT_GE(dialog.windowOpacity(), 0.09);
    EXPECT_LE(dialog.width(), dialog.screen()->availableSize().width());
    EXPECT_TRUE(dialog.screen()->availableGeometry().contains(dialog.pos()) || value == -1);
  }
}

TEST(DialogExt, FoldsAwayWhatStandsBelowTheMarkedControl) {
  FreshUser fresh;
  CAskForDlg prompt(6069);
  ASSERT_TRUE(prompt.CanCollapse());
  ShowNow(prompt);
  const int height = prompt.height();
  prompt.saved_layout().show_all = 0;
  prompt.ApplySavedLayout();
  EXPECT_FALSE(prompt.Control<>(1).isVisible());
  EXPECT_LT(prompt.height(), height);
  TypeText(&prompt.Control<>(1000), "abc");
  PressKey(&prompt.Control<>(1000), Qt::Key_Return);
  EXPECT_EQ(prompt.result(), QDialog::Accepted) << "Enter works without the button";
  EXPECT_EQ(prompt.text, "abc");
}

TEST(DialogExt, FaultyIdsDoNotEndTheProgram) {
  FreshUser fresh;
  const QScopedValueRollback as_for_users(FormControls::on_fault, {});
  testing::internal::CaptureStderr();
  CDialogExt dialog(kPickList);
  dialog.Control<QCheckBox>(77).setChecked(true);
  dialog.SetText(78, "text");
  CDialogExt unknown(99999);
  ShowNow(unknown);
  const std::string log = testing::internal::GetCapturedStderr();
  EXPECT_NE(log.find("Dialog 463 lacks control 77"), log.npos) << log;
  EXPECT_NE(log.find("no dialog template 99999"), log.npos) << log;
}

TEST(DialogExt, AnUnknownMnemonicIsNotTyped) {
  FreshUser fresh;
  CDialogExt prompt(206);
  prompt.SetText(1000, "Mary Jones");
  ShowNow(prompt);
  auto& field = prompt.Control<QLineEdit>(1000);
  field.selectAll();
  PressKey(&field, Qt::Key_T, Qt::AltModifier, "t");
  EXPECT_EQ(field.text(), "Mary Jones");
  TypeText(&field, "t");
  EXPECT_EQ(field.text(), "t");
}

TEST(DialogExt, PastingFromAnEmptyClipboardChangesNothing) {
  FreshUser fresh;
  CDialogExt dialog(dlg::kJobVariables);
  auto& memo = *dialog.findChild<QPlainTextEdit*>();
  memo.setPlainText("JUDGE=Lake");
  QApplication::clipboard()->setMimeData(new QMimeData);
  memo.paste();
  EXPECT_EQ(memo.toPlainText(), "JUDGE=Lake");
  QApplication::clipboard()->setText("Mr. ");
  memo.paste();
  EXPECT_EQ(memo.toPlainText(), "Mr. JUDGE=Lake");
}

TEST(CustomizeDialog, ChangesTheOtherDialogAtOnce) {
  FreshUser fresh;
  CDialogExt target(kPickList);
  target.saved_layout() = {.opacity = 7000, .zoom = 12500};
  ShowNow(target);
  CCustomizeDlg customize(target);
  const auto find = [&](int maximum) {
    for (auto* slider : customize.findChildren<QSlider*>()) {
      if (slider->maximum() == maximum) return slider;
    }
    return static_cast<QSlider*>(nullptr);
  };
  EXPECT_EQ(find(300)->value(), 125);
  EXPECT_EQ(find(90)->value(), 30);
  find(90)->setValue(90);
  EXPECT_EQ(target.saved_layout().opacity, 1000);
  find(300)->setValue(200);
  EXPECT_EQ(target.saved_layout().zoom, 20000);
  customize.reject();
  EXPECT_EQ(target.saved_layout().zoom, 20000) << "Cancel keeps it";
}

TEST(SavedPlaces, StayOnTheScreen) {
  struct {
    int saved, place;
  } cases[] = {{-25, 0}, {-20, -20}, {-15, -15}, {500, 500}, {780, 780}, {781, 0}};
  for (const auto& c : cases) EXPECT_EQ(PlaceOnScreen(c.saved, 800), c.place) << c.saved;

  const QRect screen(0, 0, 1000, 800);
  const QSize box(300, 200);
  for (const QRect& caret : {QRect(500, 600, 2, 20), QRect(500, 100, 2, 20), QRect(20, 400, 2, 20),
                             QRect(980, 380, 2, 20)}) {
    const QRect place(PlaceBeside(caret, box, screen), box);
    EXPECT_TRUE(screen.contains(place)) << caret.top();
    EXPECT_FALSE(place.intersects(caret)) << caret.top();
  }
}

}  // namespace
}  // namespace quorvex
