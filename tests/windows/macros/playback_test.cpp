#include <QDialog>
#include <QLineEdit>
#include <QSpinBox>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "string_ids/macros.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/services/macro_player.h"
#include "windows/frame/virtual_keys.h"
#include "windows/kit/window_prompts.h"
#include "windows/macros/playback/key_events.h"
#include "windows/macros/playback/macro_batch.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

class Playback : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(run.StartAll()); }

  CMainFrame& frame() { return *run.app.frame(); }
  MacroPlayer& player() { return *FindService<MacroPlayer>(); }
  void Define(const char* line) {
    GetUserSet().settings.keyboard.macros.push_back(CMacro::FromText(line));
  }
  CEngView& Open(const char* name) {
    auto& window = dynamic_cast<CEngChildFrame&>(*frame().windows().Open(run.home / name));
    frame().activateWindow();
    window.active_view().setFocus();
    EXPECT_TRUE(run.Wait([&] { return window.active_view().hasFocus(); }));
    return window.active_view();
  }
  std::string Text() {
    return WideToUtf8(frame().windows().active()->transcript()->GetFirstParagraph().GetPlainText());
  }
  void ExpectText(const std::string& text) {
    run.Wait([&] { return Text() == text && !PumpRest::IsOn(); });
    EXPECT_EQ(Text(), text);
  }

  ProgramRun run;
};

TEST_F(Playback, KeepsTheOrderOfKeysAndMacrosOfStrokes) {
  Open("Smith.qvx");
  GetUserSet().settings.edit.space_commands = true;
  Define("Back/10000/0/0008");
  frame().host().TypeKeys("Ol\xE9 a");
  frame().host().RunCommand(10000);
  frame().host().TypeKeys("Bc");
  EXPECT_TRUE(PumpRest::IsOn());
  ExpectText("Olé Bc");
}

TEST_F(Playback, TypesTheKeysOfStrokesBehindTheWordsBeforeThem) {
  CEngView& view = Open("Smith.qvx");
  frame().host().TypeKeys("One");
  ExpectText("One");
  CDocHandle live(view.edit().document());
  live.MoveToDocumentEnd();
  InsertTypedText(live, u" two", kPlainText);
  Define("Three/10000/0/002000540048005200450045");
  frame().host().RunCommand(10000);
  ExpectText("One two three");
}

TEST_F(Playback, WorksADialogThatACommandWithoutAKeyHasOpened) {
  Open("Smith.qvx");
  std::erase_if(GetUserSet().settings.keyboard.standard_keys,
                [](const Accelerator& entry) { return entry.command == cmd::kGoTo; });
  Define("Macro2/10000/0/0041");
  std::vector<MacroKey>& keys = GetUserSet().settings.keyboard.macros.back().keys;
  keys.insert(keys.end(), {{cmd::kGoTo, MacroKey::kCommand},
                           {'L', Accelerator::kAlt},
                           {'7', 0},
                           {0x1B, 0},
                           {'B', Accelerator::kShift}});
  QString typed;
  QObject listener;
  QObject::connect(qApp, &QApplication::focusChanged, &listener, [&](QWidget* left, QWidget*) {
    if (auto* field = qobject_cast<QSpinBox*>(left)) typed = field->text();
  });
  EXPECT_FALSE(frame().router().Run(cmd::kMacro1));
  EXPECT_TRUE(frame().router().Run(cmd::kMacro2));
  ExpectText("aB");
  EXPECT_EQ(typed, "7");
}

/// She closes the courtroom by it, whatever she is looking for at that moment.
TEST_F(Playback, ReachesEditTogglesFromADialog) {
  QDialog dialog(&frame());
  auto* const field = new QLineEdit(&dialog);
  dialog.setModal(true);
  dialog.show();
  Define("By command/10000/0/80BD1034000D");
  Define("By keys/10001/0/04711033000D");
  for (const bool is_on : {false, true}) {
    dialog.activateWindow();
    ASSERT_TRUE(run.Wait([&] { return field->hasFocus(); }));
    frame().host().RunCommand(is_on ? 10001 : 10000);
    EXPECT_TRUE(run.Wait([&] { return GetUserSet().settings.edit.insert_mode == is_on; }));
  }
  EXPECT_EQ(field->text(), "");
  EXPECT_TRUE(dialog.isVisible());
}

TEST_F(Playback, LetsStrokesAnswerAChoiceWhileEarlierKeysWait) {
  Open("Smith.qvx");
  Define("{Who:Witness}/10000/0/0057");
  Define("{Who:Court}/10001/0/0043");
  Define("Choose/10002/0/0028000D");
  player().RunMacroCommand(10001);
  player().TypeKeys("x");
  QTimer strokes;
  strokes.callOnTimeout([&] {
    if (QApplication::activeModalWidget() == nullptr) return;
    strokes.stop();
    player().RunMacro("Choose");
  });
  strokes.start(5);
  ExpectText("wx");
}

TEST_F(Playback, ReplacesAFinishedWordAndPlaysItsMacro) {
  CEngView& view = Open("Smith.qvx");
  Define("Closing/10000/0/044D");
  GetUserSet().List(SettingsList::kAutoReplace) = {"sig=Yours{M:Closing}"};
  TypeText(&view, "sig ");
  ExpectText("Yours M");
}

/// Whoever has gone to a word and knows the list doesn't wait for it.
TEST_F(Playback, DigitsPickSuggestionsAtOnceUnlessTheyAreText) {
  CEngView& view = Open("Smith.qvx");
  frame().host().TypeKeys("Go two up");
  ExpectText("Go two up");
  const auto run = [this](std::initializer_list<int> commands) {
    for (const int command : commands) frame().router().Run(command);
  };
  run({cmd::kWordLeft, cmd::kWordLeft});
  PressKey(&view, Qt::Key_1, {}, "1");
  ExpectText("Go 2 up");
  run({cmd::kTopOfText, cmd::kWordRight, cmd::kDeleteWord});
  PressKey(&view, Qt::Key_1, {}, "1");
  ExpectText("Go 1up");
  run({cmd::kTopOfText, cmd::kWordRight});
  player().TypeKeys("1");
  ExpectText("Go 11up");
  // The right number is looked up first, so the list is there.
  GetUserSet().settings.display.plivane_delay = 0;
  run({cmd::kTopOfText, cmd::kWordRight, cmd::kDelete, cmd::kDelete});
  int rounds = 0;
  this->run.Wait([&] { return ++rounds > 5; });
  PressKey(&view, Qt::Key_1, {}, "1");
  ExpectText("Go 1up");
}

TEST_F(Playback, FreesThePumpUnderAMacroThatCallsItself) {
  Open("Smith.qvx");
  Define("Again/10000/0/007B");
  GetUserSet().SetAccelerator({Accelerator::kVirtualKey, 0x7B, 10000}, KeyTable::kStandard, false);
  int runs = 0;
  QObject listener;
  QObject::connect(&frame().router(), &CommandRouter::HasRun, &listener, [&] { ++runs; });
  player().RunMacro("Again");
  EXPECT_TRUE(run.Wait([&] { return runs > 1 && !PumpRest::IsOn(); }));
  GetUserSet().settings.keyboard.macros.clear();
}

TEST_F(Playback, AppliesAMacroToTranscriptsUntilOneIsMissing) {
  for (const char* name : {"A.qvx", "B.qvx", "C.qvx"}) {
    TypeText(&Open(name), "x");
    if (*name != 'C') frame().windows().active()->CloseWindow();
  }
  Define("Mark/10000/0/0059E102");
  FindService<MacroBatch>()->Start(
      10000, {run.home / "A.qvx", run.home / "Gone.qvx", run.home / "B.qvx", run.home / "C.qvx"});
  ASSERT_TRUE(
      run.Wait([&] { return std::ranges::count(run.prompts.Asked(), str::kMacroBatchStopped); }));
  EXPECT_EQ(run.prompts.questions().back().extra, "A.qvx\nGone.qvx");
  EXPECT_TRUE(frame().windows().all().empty());
  for (const char* name : {"A.qvx", "B.qvx", "C.qvx"}) {
    Open(name);
    EXPECT_EQ(Text().size(), *name == 'A' ? 1 : 2) << name;
  }
}

TEST(RecordedKeys, TypeTheSameWhateverTheLayout) {
  const struct {
    Qt::Key key;
    Qt::KeyboardModifiers modifiers;
    const char* text;
    std::optional<MacroKey> recorded;
  } cases[] = {
      {Qt::Key_A, Qt::ControlModifier, "\x01", {{'A', Accelerator::kCtrl}}},
      {Qt::Key_Question, Qt::ShiftModifier, "?", {{0xBF, Accelerator::kShift}}},
      {Qt::Key_Semicolon, Qt::ShiftModifier, ";", {{0xBA, 0}}},
      {Qt::Key_Eacute, {}, "é", {{0xE9, kCharacterKeystroke}}},
      {Qt::Key_Shift, Qt::ShiftModifier, "", {}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(RecordKey(QKeyEvent(QEvent::KeyPress, c.key, c.modifiers, c.text)), c.recorded)
        << c.text;
  }
  for (char16_t character = u' '; character <= u'~'; ++character) {
    EXPECT_EQ(CharacterOfKey(KeyOfCharacter(character)), character);
  }
}

}  // namespace
}  // namespace quorvex
