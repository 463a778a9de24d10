#include <gmock/gmock.h>

#include "command_ids.h"
#include "document/editing/paragraph_style.h"
#include "editor/find/find_commands.h"
#include "editor/find/scans.h"
#include "editor/keyboard.h"
#include "editor/utilities/print_commands.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

constexpr int kThis = 0, kSkip = 1, kAll = 2;

TEST(Find, GoesBothWaysWhereverTheUserWantsTheCursor) {
  Desk desk;
  for (const int position : {0, 1, 2}) {
    desk.user.settings.edit.find_cursor = position;
    const std::string hit = position == 0 ? "|a cat" : "a cat|";
    Keyboard keyboard("X| a <1>cat, a cats\nOr a cat");
    ASSERT_TRUE(Search(keyboard.edit, {.text = u"a cat", .place = WordPlace::kWholeWord}));
    EXPECT_EQ(keyboard.Shown(), "X " + hit + ", a cats\nOr a cat");
    EXPECT_EQ(keyboard.edit.block.Exists(), position == 1);
    EXPECT_EQ(keyboard.Press("<FindNext>").Shown(), "X a cat, a cats\nOr " + hit);
    EXPECT_EQ(keyboard.Press("<FindPrevious>").Shown(), "X " + hit + ", a cats\nOr a cat");
  }
}

TEST(Find, AsksOnceAtTheEndAndLeavesTheCursorWhenNothingIsThere) {
  Desk desk;
  desk.prompts.Answer(str::kEndOfDocumentReached, Answer::kNo);
  Keyboard keyboard("Going |on%and on");
  EXPECT_FALSE(Search(keyboard.edit, {.text = u"off"}));
  EXPECT_EQ(keyboard.Shown(), "Going |on%and on");
  EXPECT_THAT(desk.prompts.Asked(), ElementsAre(str::kEndOfDocumentReached, str::kNotFound));
  EXPECT_TRUE(Search(keyboard.edit, {.text = u"*ing", .place = PlaceByWildcards(u"*ing")}));
  EXPECT_EQ(GetBlockText(keyboard.edit.block), u"ing");
  EXPECT_TRUE(Search(keyboard.edit, {.text = u"<17>and"}));

  desk.prompts.Forget();
  EXPECT_FALSE(Search(keyboard.edit, {.text = u"(", .regular_expression = true}));
  EXPECT_THAT(desk.prompts.Asked(), ElementsAre(0)) << "only what is wrong with it";
}

TEST(Find, StrokesFormatsAndCommands) {
  Desk desk;
  Keyboard keyboard("<1>One |<2>two <1>three\n<1>Four\n<1>Five");
  keyboard.Formats({kQuestionFormat, kAnswerFormat, kQuestionFormat});
  const std::string stroke = KeyBytes(keyboard.document().GetFirstParagraph().GetUnit(2).keys);
  keyboard.Press("<Top>");
  ASSERT_TRUE(Search(keyboard.edit, {.steno = {.keys = stroke}}));
  EXPECT_EQ(GetBlockText(keyboard.edit.block), u"two ");
  keyboard.Press("<FindNext>");
  EXPECT_EQ(desk.prompts.Asked().back(), str::kNotFound);
  keyboard.Press("<Bottom><FindPrevious>");
  EXPECT_EQ(GetBlockText(keyboard.edit.block), u"two ");

  ASSERT_TRUE(Search(keyboard.edit, {.format = kQuestionFormat}));
  EXPECT_EQ(keyboard.Shown(), "One two three\nFour\n^Five");
  AddPrintCommand(keyboard.edit, kPageBreak, 0);
  EXPECT_EQ(keyboard.Press("<FindPrevious>").Shown(), "^One two three\nFour\n\nFive");
  EXPECT_TRUE(Search(keyboard.edit, {.format = kPageBreak}));
  EXPECT_TRUE(keyboard.edit.cursor.IsPrintCommand());
}

TEST(Replace, ChangesEachMatchOnceAndKeepsTheStrokes) {
  const struct {
    const char* before;
    FindRequest request;
    std::vector<int> answers;
    const char* after;
  } cases[] = {
      {"<1>Smith <1>or |<1>Smith\n<1>Smith",
       {u"Smith", u"Mr. Smith"},
       {kAll},
       "Mr. Smith or Mr. Smith\nMr. Smith"},
      {"<1>Smith <1>or |<1>Smith\n<1>Smith",
       {u"Smith", u"Mr. Smith"},
       {kThis},
       "Mr. Smith or Mr. Smith\nMr. Smith"},
      {"<1>Smith <1>or <1>Smith|<1> Smith",
       {.text = u"Smith", .replacement = u"Smith Jr", .backward = true},
       {kThis},
       "Smith Jr or Smith Jr Smith Jr"},
      {"|A cat, cat, cat", {u"cat", u"dog"}, {kThis, kSkip, kThis}, "A dog, cat, dog"},
      {"|Why? Me", {u"y_?", u"o!"}, {kAll}, "Who! Me"},
      {"|I saw Al.  Al left.", {u"Al", u"A.L."}, {kAll}, "I saw A.L.  A.L. left."},
      {"|Um um, so", {u" um", u"_"}, {kAll}, "Um, so"},
      {"|X 1-2 x\nY",
       {.text = u"(\\d)-(\\d)", .replacement = u"\\2/\\1", .regular_expression = true},
       {kAll},
       "X 2/1 x\nY"},
      {"|Ab\nCd",
       {.text = u"^", .replacement = u">>", .regular_expression = true},
       {kAll},
       ">>Ab\n>>Cd"},
  };
  Desk desk;
  desk.prompts.Answer(str::kEndOfDocumentReached, Answer::kNo);
  desk.prompts.Answer(str::kStartOfDocumentReached, Answer::kNo);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.before);
    desk.prompts.Answer(str::kReplaceThisInstance, c.answers);
    Keyboard keyboard(c.before);
    const auto before = keyboard.Content();
    const std::string strokes = StrokesOf(keyboard.document());
    Search(keyboard.edit, c.request);
    std::string shown = keyboard.Shown();
    std::erase(shown, '|');
    EXPECT_EQ(shown, c.after);
    EXPECT_EQ(StrokesOf(keyboard.document()), strokes);
    if (c.answers.front() == kAll) {
      EXPECT_EQ(keyboard.Press("<Undo>").Content(), before);
    }
  }
}

TEST(Replace, StaysInAMarkedPassage) {
  constexpr struct {
    const char* before;
    const char* keys;
    const char* after;
    bool backward = false;
  } kCases[] = {
      {"cat a |cat a cat cat\ncat", "<MarkWord><MarkWord><MarkWord>", "cat a dog a dog cat\ncat"},
      {"cat a |cat a cat cat\ncat", "<Mark><Mark><Mark>", "cat a dog a dog cat\ncat"},
      {"cat a |cat a cat cat\ncat", "<MarkWord><MarkWord><MarkWord>", "cat a dog a dog cat\ncat",
       true},
      {"cat\n|cat\ncat\ncat", "<MarkDown><MarkDown>", "cat\ndog\ndog\ncat"},
      // A word is what was found, or clicked on.
      {"|cat a cat\ncat", "<MarkWord>", "dog a dog\ndog"},
      {"|a cat\ncat", "<MarkWord>", "a dog\ndog"},
  };
  Desk desk;
  desk.prompts.Answer(str::kReplaceThisInstance, kAll);
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.before) + c.keys);
    Keyboard keyboard(c.before);
    keyboard.Press(c.keys);
    Search(keyboard.edit, {.text = u"cat", .replacement = u"dog", .backward = c.backward});
    std::string shown = keyboard.Shown();
    std::erase(shown, '|');
    EXPECT_EQ(shown, c.after);
  }
}

TEST(Replace, ReachesLabelsAndRevealsNothing) {
  Desk desk;
  desk.prompts.Answer(str::kReplaceThisInstance, kAll);
  Keyboard keyboard("|I am [redact]LEE[txt].\nLEE");
  keyboard.Formats({kSpeakerFormat, kAnswerFormat});
  CDocHandle speaker(keyboard.document());
  SetSpeakerLabel(speaker, u"MR. LEE");
  Search(keyboard.edit, {.text = u"lee", .replacement = u"LI", .format = kSpeakerFormat});
  EXPECT_TRUE(speaker.GetLabelText().starts_with(u"MR. LI:"));
  EXPECT_EQ(ToMarkup(keyboard.document()), "I am [redact]LI[txt].\nLEE");
  EXPECT_EQ(desk.prompts.questions().back().extra, "2");
}

TEST(Find, NamesInFrontOfParagraphsArePassedOverButNotInSilence) {
  Desk desk;
  desk.prompts.Answer(str::kReplaceThisInstance, kAll);
  Keyboard keyboard("|I am Lee.\nYes");
  keyboard.Formats({kSpeakerFormat, kSpeakerFormat});
  CDocHandle speaker(keyboard.document());
  speaker.StepParagraph(true);
  SetSpeakerLabel(speaker, u"MR. LEE");
  const FindRequest lee{.text = u"Lee", .place = WordPlace::kWholeWord, .case_sensitive = true};
  EXPECT_TRUE(Search(keyboard.edit, lee));
  EXPECT_FALSE(Search(keyboard.edit, lee));
  EXPECT_EQ(desk.prompts.Asked().back(), str::kNotFoundInText);
  EXPECT_THAT(desk.prompts.questions().back().extra, testing::EndsWith("\nMR. LEE"));

  keyboard.Press("<Top>");
  Search(keyboard.edit, {.text = u"Lee", .replacement = u"L.", .case_sensitive = true});
  EXPECT_THAT(desk.prompts.questions().back().extra,
              testing::AllOf(testing::StartsWith("1\n"), testing::EndsWith("\nMR. LEE")));
  Search(keyboard.edit, {.text = u"EE", .place = WordPlace::kWholeWord});
  EXPECT_EQ(desk.prompts.Asked().back(), str::kNotFound);
}

TEST(Scan, FromTheTopTheFirstWordCountsOnce) {
  Desk desk;
  Keyboard keyboard("[un]|TKPW[txt] b [un]TP[txt] c");
  EXPECT_EQ(keyboard.Press("<Open>").Shown(), "|TKPW b TP c");
  EXPECT_EQ(keyboard.Press("<Open>").Shown(), "TKPW b |TP c");
  EXPECT_EQ(keyboard.Press("<Top><Open>").Shown(), "|TKPW b TP c");
}

TEST(Scan, StopsAtOpenItemsAndOpensWhatSettlesThem) {
  Desk desk;
  Keyboard keyboard("|A [un]TKPW[txt] b [field]done[txt] [field]{D}[txt] [con]x[txt] e");
  EXPECT_EQ(keyboard.Press("<Open>").Shown(), "A |TKPW b done {D} x e");
  EXPECT_EQ(keyboard.Press("<Open>").Shown(), "A TKPW b done |{D} x e");
  EXPECT_THAT(keyboard.posted, ElementsAre(cmd::kGlobal, cmd::kFillInBlanks));
  EXPECT_TRUE(TakeOfferedBlank(keyboard.edit));
  EXPECT_EQ(keyboard.Press("<Open>").Shown(), "A TKPW b done {D} |x e");
  EXPECT_EQ(keyboard.Press("<OpenBack><OpenBack>").Shown(), "A |TKPW b done {D} x e");

  ScanTo(keyboard.Press("<Top>").edit, kScanUntranslated | kScanConflicts);
  keyboard.Press("<WordRight>");
  desk.user.settings.edit.scan_mode = true;
  ContinueMultiScan(keyboard.edit);
  EXPECT_EQ(keyboard.Shown(), "A TKPW b done {D} |x e");
}

}  // namespace
}  // namespace quorvex
