#include "windows/editor/editor_commands.h"

#include <gmock/gmock.h>

#include "command_ids.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "realtime/outputs.h"
#include "string_ids/document.h"
#include "string_ids/edit_commands.h"
#include "string_ids/editor.h"
#include "string_ids/kit.h"
#include "translation/tran_thread.h"
#include "windows/frame/command_router.h"
#include "windows/frame/services/macro_player.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"
#include "windows/translation/start_translation.h"

namespace quorvex {
namespace {

class TranscriptWindow : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(run.StartAll()); }

  CMainFrame& frame() { return *run.app.frame(); }
  CEngChildFrame& Open(const char* name) {
    auto& window = dynamic_cast<CEngChildFrame&>(*frame().windows().Open(run.home / name));
    frame().activateWindow();
    window.active_view().setFocus();
    EXPECT_TRUE(run.Wait([&] { return window.active_view().hasFocus(); }));
    return window;
  }
  bool Run(int command) { return frame().router().Run(command); }

  ProgramRun run;
};

TEST_F(TranscriptWindow, BlocksTravelBetweenTranscriptsWithTheirStrokes) {
  EXPECT_EQ(frame().router().GetState(cmd::kCut).why_not, "No transcript is open.");
  CEngChildFrame& from = Open("Smith.qvx");
  TypeText(&from.active_view(), "Did you see it");
  Run(cmd::kAnswerStyle);
  TypeText(&from.active_view(), "Yes, I did.");
  for (CParagraph* at = &from.transcript()->GetFirstParagraph(); at; at = at->Next()) {
    at->AppendUnit({});
  }
  EXPECT_FALSE(Run(cmd::kCut)) << "nothing is marked";
  for (const int command : {cmd::kTopOfText, cmd::kBlockBottom, cmd::kCopy}) Run(command);

  const CEngDoc& to = *Open("Jones.qvx").transcript();
  EXPECT_TRUE(Run(cmd::kPaste));
  EXPECT_EQ(to.GetFirstParagraph().CountEntries() + to.GetLastParagraph().CountEntries(), 2);
  EXPECT_EQ(to.GetLastParagraph().GetPlainText(), u"Yes, I did.");
}

TEST_F(TranscriptWindow, TypeTextShowsItselfAndRestsTheLetterkeys) {
  GetUserSet().settings.keyboard.letterkeys = true;
  CEngChildFrame& window = Open("Smith.qvx");
  TypeText(&window.active_view(), "t");
  EXPECT_EQ(window.status_pane(StatusPane::kKeys), "TYP");
  TypeText(&window.active_view(), "that");
  EXPECT_EQ(window.transcript()->GetFirstParagraph().GetPlainText(), u"that");
  EXPECT_TRUE(GetUserSet().settings.keyboard.letterkeys);
  PressKey(&window.active_view(), Qt::Key_Return);
  EXPECT_EQ(window.status_pane(StatusPane::kKeys), "");
}

TEST_F(TranscriptWindow, ConvertingNumbersLosesNoLetters) {
  CEngChildFrame& window = Open("Smith.qvx");
  CDocHandle at(*window.transcript());
  InsertTypedText(at, u"five in \u0141\u00F3d\u017A", kPlainText);
  for (const int command : {cmd::kTopOfText, cmd::kBlockBottom}) Run(command);
  WhenOpen([](QDialog& numbers) { numbers.accept(); });
  EXPECT_TRUE(Run(cmd::kConvertNumbers));
  EXPECT_EQ(window.transcript()->GetFirstParagraph().GetPlainText(),
            u"five in \u0141\u00F3d\u017A");
  EXPECT_THAT(run.prompts.Asked(), testing::Contains(str::kLettersNotStorable));
}

TEST_F(TranscriptWindow, AMarkerStaysWhereTheTextEndedThen) {
  CEngChildFrame& window = Open("Smith.qvx");
  TypeText(&window.active_view(), "Exhibit 1");
  run.prompts.Enter(str::kNewMarkerName, {"Photograph"});
  WhenOpen([](QDialog& markers) {
    Press(markers, "&New");
    markers.reject();
  });
  EXPECT_TRUE(Run(cmd::kMarkers));
  ASSERT_EQ(window.transcript()->markers().size(), 1U);
  const CDocHandle& marker = window.transcript()->markers().front().position;
  CDocHandle live(*window.transcript());
  live.MoveToDocumentEnd();
  SplitParagraph(live);
  EXPECT_EQ(marker.GetPreviousChar(), u'1');
  JoinWithPreviousParagraph(live, false);
  live.MoveChars(-1);
  DeleteChars(live, 1);
  for (const char16_t* const words : {u"one", u" was", u" shown."}) {
    InsertTypedText(live, words, kPlainText);
  }
  EXPECT_EQ(marker.GetTextToLineEnd(), u"one was shown.") << "the last word was written anew";
}

TEST_F(TranscriptWindow, AKeySendsWhatWasOffTheRecordIfTheUserAgreesAndAStrokeNever) {
  GetUserSet().settings.translation.realtime_name = "Council";
  GetUserSet().settings.translation.current_writer = kNoWriter;
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  frame().host().outputs()->CreateOutput(
      {.connection_type = kSharedFile, .address = (run.home / "File.law").string()});
  StartTranslation(frame(), {}, kOneButton);
  auto& window = dynamic_cast<CEngChildFrame&>(*frame().windows().active());
  CTranThread& session = *GetTranslationSession(*window.transcript());
  session.SetSendingOutput(false);
  session.writer()->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0));
  EXPECT_TRUE(
      run.Wait([&] { return window.transcript()->GetFirstParagraph().GetTextLength() > 0; }));
  EXPECT_EQ(frame().router().GetState(cmd::kSendScript).why_not, "Output is off.");

  session.SetSendingOutput(true);
  const auto count_questions = [this] {
    return std::ranges::count(run.prompts.Asked(), str::kSendOffAirToo);
  };
  frame().activateWindow();
  window.active_view().setFocus();
  CMacro macro;
  macro.command = CMacro::kFirstCommand;
  macro.keys = {{cmd::kSendScript, MacroKey::kCommand}};
  GetUserSet().settings.keyboard.macros = {macro};
  for (const int command : {cmd::kSendScript, CMacro::kFirstCommand}) {
    Run(cmd::kBottomOfText);
    EXPECT_EQ(window.active_view().message(), "");
    frame().host().RunCommand(command);
    EXPECT_TRUE(run.Wait([&] { return !window.active_view().message().empty(); }));
  }
  EXPECT_EQ(count_questions(), 0);
  // What runs before the macro has ended counts as its own.
  EXPECT_TRUE(run.Wait([] { return !FindService<MacroPlayer>()->IsPlaying(); }));
  EXPECT_TRUE(Run(cmd::kSendScript));
  EXPECT_EQ(count_questions(), 1);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

}  // namespace
}  // namespace quorvex
