#include <QCheckBox>
#include <QElapsedTimer>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>

#include <gtest/gtest.h>

#include "core/resources.h"
#include "string_ids/settings.h"
#include "windows/kit/alert_text.h"
#include "windows/kit/dialog_ext.h"
#include "windows/kit/window_prompts.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

struct PromptsTest : testing::Test {
  FreshUser fresh;
  WindowPrompts prompts;
};

std::string TextOf(QDialog& dialog, int id) {
  return dynamic_cast<CDialogExt&>(dialog).GetText(id);
}

TEST(AlertText, ReadsTheCodeBehindTheMessage) {
  struct {
    const char* message;
    const char* extra;
    const char* text;
    bool can_silence, has_help;
    std::size_t labels;
  } cases[] = {
      {"\"%s\" not found.|10|", "a|b", "\"a|b\" not found.", true, false, 0},
      {"That job already exists.|01|&Append|&Retranslate|&Cancel", "", "That job already exists.",
       false, true, 3},
      {"%s and %s|00|", "x", "x and x", false, false, 0},
      {"No code at all", "", "No code at all", false, false, 0},
      {"", "x", "", false, false, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.message);
    const AlertText alert = ReadAlert(c.message, c.extra);
    EXPECT_EQ(alert.text, c.text);
    EXPECT_EQ(alert.can_silence, c.can_silence);
    EXPECT_EQ(alert.has_help, c.has_help);
    EXPECT_EQ(alert.labels.size(), c.labels);
  }
  const AlertText many = ReadAlert("Which?|00|1|2|3|4|5");
  EXPECT_EQ(AlertButtons(many, Buttons::kOwnLabels).size(), 4u);
  EXPECT_EQ(DefaultButton(Buttons::kOwnLabelsSafe, 3), 2u);
}

TEST_F(PromptsTest, PressedButtonsAnswer) {
  struct {
    int id;
    Buttons buttons;
    const char* pressed;
    int answer;
  } cases[] = {
      {5016, Buttons::kOk, "OK", 1},
      {5016, Buttons::kOkCancel, "Cancel", 2},
      {5016, Buttons::kYesNoCancel, "&Yes", 6},
      {5016, Buttons::kYesNoSafe, "&No", 7},
      {5016, Buttons::kRetryCancel, "&Retry", 4},
      {5001, Buttons::kOwnLabels, "&Append", 0},
      {5001, Buttons::kOwnLabels, "&Cancel", 2},
      {5004, Buttons::kOwnLabels, "&Cancel", 3},
  };
  for (const auto& c : cases) {
    WhenOpen([&](QDialog& box) { Press(box, c.pressed); });
    EXPECT_EQ(prompts.ShowAlert(c.id, c.buttons, {}), c.answer) << c.id << " " << c.pressed;
  }
  WhenOpen([](QDialog& box) { PressKey(&box, Qt::Key_Escape); });
  EXPECT_EQ(prompts.ShowAlert(5016, Buttons::kYesNo, {}), -2);
  WhenOpen([](QDialog& box) { PressKey(box.focusWidget(), Qt::Key_Return); });
  EXPECT_EQ(prompts.ShowAlert(str::kTakeMasterFormat, Buttons::kYesNoSafe, {}), Answer::kNo)
      << "Enter is safe";
}

TEST_F(PromptsTest, ABoxWhoseWindowIsClosedCountsAsClosed) {
  auto* window = new QWidget;
  prompts.hooks.main_window = [&] { return window; };
  WhenOpen([&](QDialog&) { delete window; });
  EXPECT_EQ(prompts.ShowAlert(5016, Buttons::kYesNo, {}), Answer::kClosed);
}

TEST_F(PromptsTest, ABoxBehindAClosedDialogBelongsToTheWindowBelow) {
  QWidget window;
  window.show();
  QDialog closed(&window);
  closed.show();
  closed.hide();
  QApplication::setActiveWindow(&closed);
  WhenOpen([&](QDialog& box) {
    EXPECT_EQ(box.parentWidget(), &window);
    box.reject();
  });
  prompts.ShowAlert(5016, Buttons::kOk, {});
}

TEST_F(PromptsTest, ASilencedMessageAnswersWithWhatWasPressed) {
  constexpr int kDeleteMacros = 5010;
  const auto tick_and_press = [](const char* label) {
    return [label](QDialog& box) {
      for (auto* check : box.findChildren<QCheckBox*>()) check->setChecked(true);
      if (!label) return box.reject();
      Press(box, label);
    };
  };
  for (const char* refusal : {"&No", static_cast<const char*>(nullptr)}) {
    WhenOpen(tick_and_press(refusal));
    EXPECT_NE(prompts.ShowAlert(kDeleteMacros, Buttons::kYesNo, {}), Answer::kYes);
    EXPECT_TRUE(fresh.user.IsAlertShown(kDeleteMacros)) << "No must not become Yes for ever";
  }
  WhenOpen(tick_and_press("&Yes"));
  EXPECT_EQ(prompts.ShowAlert(kDeleteMacros, Buttons::kYesNo, {}), Answer::kYes);
  EXPECT_EQ(prompts.ShowAlert(kDeleteMacros, Buttons::kYesNo, {}), Answer::kYes) << "without a box";
}

TEST_F(PromptsTest, AskForText) {
  std::string text = "before";
  WhenOpen([](QDialog& box) {
    EXPECT_EQ(TextOf(box, 1207), "Send a message to another user now");
    auto* field = dynamic_cast<QLineEdit*>(box.focusWidget());
    ASSERT_TRUE(field);
    TypeText(field, "caf\xc3\xa9");
    Press(box, "OK");
  });
  EXPECT_TRUE(prompts.AskForText(33118, text, " now"));
  EXPECT_EQ(text, "caf\xe9") << "in the code page";

  WhenOpen([](QDialog& box) {
    TypeText(box.focusWidget(), "typed");
    Press(box, "Cancel");
  });
  EXPECT_FALSE(prompts.AskForText(6069, text, {}));
  EXPECT_EQ(text, "caf\xe9");

  WhenOpen([](QDialog& box) {
    auto* field = dynamic_cast<QLineEdit*>(box.focusWidget());
    ASSERT_TRUE(field);
    EXPECT_EQ(field->echoMode(), QLineEdit::Password);
    field->setText("secret");
    PressKey(field, Qt::Key_Return);
  });
  text.clear();
  EXPECT_TRUE(prompts.AskForText(6053, text, {}));
  EXPECT_EQ(text, "secret");
}

TEST_F(PromptsTest, PickFromList) {
  const std::vector<std::string> items = {"Main", "1 job", "2 jobs"};
  WhenOpen([](QDialog& box) { TypeText(box.focusWidget(), "2"); });
  EXPECT_EQ(prompts.PickFromList(0, items), 2) << "a digit picks and confirms";
  WhenOpen([](QDialog& box) { box.reject(); });
  EXPECT_EQ(prompts.PickFromList(0, items), -1);
}

TEST_F(PromptsTest, ProgressCanBeCancelledWhileTheRestGoesOn) {
  int pump = 0;
  QTimer timer;
  QObject::connect(&timer, &QTimer::timeout, [&] { pump += !PumpRest::IsOn(); });
  timer.start(1);

  auto progress = prompts.StartProgress(32824, 6002, true);
  progress->SetRange(0, std::int64_t{1} << 40);
  EXPECT_FALSE(QApplication::activeModalWidget()) << "short work shows no window";
  QElapsedTimer clock;
  clock.start();
  while (!QApplication::activeModalWidget() && clock.elapsed() < 10'000) progress->Advance(0);
  auto* window = dynamic_cast<CDialogExt*>(QApplication::activeModalWidget());
  ASSERT_TRUE(window);
  EXPECT_EQ(window->GetText(1572), "Import file from another format");
  QTimer::singleShot(100, window, [&] {
    EXPECT_EQ(window->Control<QProgressBar>(1000).value(), 500);
    Press(*window, "Cancel");
  });
  clock.restart();
  while (progress->Advance(std::int64_t{1} << 39, "smith.rtf") && clock.elapsed() < 10'000) {
  }
  EXPECT_LT(clock.elapsed(), 10'000);
  EXPECT_GT(pump, 0) << "strokes are translated meanwhile";
  progress.reset();
  EXPECT_FALSE(QApplication::activeModalWidget());

  // If a loop can't be cancelled, translation must not be pumped in it either.
  pump = 0;
  progress = prompts.StartProgress(32824, 6002, false);
  for (clock.restart(); clock.elapsed() < 400;) EXPECT_TRUE(progress->Advance(0));
  EXPECT_EQ(pump, 0);
}

}  // namespace
}  // namespace quorvex
