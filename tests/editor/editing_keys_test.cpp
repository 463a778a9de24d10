#include <algorithm>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/model/print_command.h"
#include "editor/cursor_moves.h"
#include "editor/keyboard.h"
#include "editor/typing/deleting.h"
#include "editor/typing/typed_text.h"
#include "editor/typing/typing_modes.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

class EditingKeys : public testing::Test, protected Desk {
 protected:
  struct Case {
    const char* before;
    const char* keys;
    const char* after;
  };
  /// Presses the keys of each case and compares the text. Every case must be undone in one step.
  void Check(std::initializer_list<Case> cases) {
    for (const Case& c : cases) {
      SCOPED_TRACE(std::string(c.before) + "  " + c.keys);
      Keyboard keyboard(c.before);
      const auto before = keyboard.Content();
      EXPECT_EQ(keyboard.Press(c.keys).Shown(), c.after);
      if (keyboard.Content() == before) continue;
      EXPECT_TRUE(keyboard.edit.Undo());
      EXPECT_EQ(keyboard.Content(), before);
      std::string there = Keyboard(c.before).Shown();
      std::ranges::replace(there, '^', '|');
      EXPECT_EQ(keyboard.Shown(), there) << "the cursor is back, too";
    }
  }
};

TEST_F(EditingKeys, BackspaceUndoesWhatStandsBetweenWords) {
  Check({
      {"end.  |Next", "<Bksp>", "end |next"},
      {"end. |next", "<Bksp>", "end |next"},
      {"word -- |next", "<Bksp>", "word|next"},
      {"word~-- |next", "<Bksp>", "word|next"},
      {"well- |known", "<Bksp>", "well-|known"},
      {"good  |day", "<Bksp>", "good |day"},
      {"good |day", "<Bksp>", "good|day"},
      {"good| day", "<Bksp>", "goo| day"},
      {"go|od", "<Bksp>", "g|od"},
      {" |day", "<Bksp>", "|day"},
      {"|day", "<Bksp>", "^day"},
      {"good\n^day", "<Bksp>", "good |day"},
  });
}

TEST_F(EditingKeys, DeleteTakesWhatIsThere) {
  Check({
      {"go|od", "<Del>", "go|d"},
      {"good|\nday", "<Del>", "good|\nday"},
      {"good |day, sir", "<DelWord>", "good|, sir"},
      {"|good day", "<DelWord>", "|day"},
      {"good |day now", "<DelWord>", "good |now"},
      {"go|od day", "<DelWord>", "go |day"},
      {"good.  |Day.", "<DelWord>", "good.|"},
      {"good.  |Day?  Sir", "<DelWord>", "good.|  Sir"},
      {"the [un]KA|T/-G[txt] cat", "<DelWord>", "the |cat"},
      {"one two\n|three\nfour", "<DelLine>", "|one two\nfour"},
      {"|one\ntwo", "<DelLine>", "|two"},
      {"good |day sir", "<DelEndPgh>", "good |"},
      {"good |day sir", "<DelEndLine>", "good |"},
  });
}

TEST_F(EditingKeys, JoinedSentencesAreSpaced) {
  Check({
      {"One.\n|Two", "<Join>", "One.  |Two"},
      {"One. \n|Two", "<Join>", "One.  |Two"},
      {"one,\n|two", "<Join>", "one, |two"},
      {"one\n|two", "<Join>", "one |two"},
      {"|one", "<Join>", "|one"},
  });
}

TEST_F(EditingKeys, CommandsAndHeadersAreNotJoinedToText) {
  Keyboard keyboard("one\n|two");
  InsertPrintCommand(keyboard.edit.cursor, kPageBreak, 0);
  EXPECT_EQ(keyboard.Press("<Join>").Shown(), "one\n|two");
  EXPECT_FALSE(keyboard.edit.cursor.IsPrintCommand());

  keyboard.Formats({kHeaderFormat});
  EXPECT_EQ(keyboard.Press("<Join>").Shown(), "one\n|two");
}

TEST_F(EditingKeys, TheCursorPassesWhatIsHidden) {
  Keyboard keyboard("one\n|two");
  InsertPrintCommand(keyboard.edit.cursor, kPageBreak, 0);
  EXPECT_EQ(keyboard.Press("<Left>").Shown(), "one|\n\ntwo");
  EXPECT_EQ(keyboard.Press("<Right>").Shown(), "one\n\n|two");
  EXPECT_EQ(keyboard.Press("<Up>").Shown(), "|one\n\ntwo");
  InsertPrintCommand(keyboard.edit.cursor, kPageBreak, 0);
  EXPECT_EQ(keyboard.Press("<Top>").Shown(), "\n|one\n\ntwo");
}

TEST_F(EditingKeys, APageIsFoundByItsNameAlsoWhereNumberingBeginsAnew) {
  Keyboard keyboard("one\n|two\nthree\nfour");
  CDocHandle& cursor = keyboard.edit.cursor;
  CDocHandle at(cursor);
  for (const int number : {7, 3, 7}) {
    InsertPrintCommand(at, kNewPageNumber, number);
    if (at.IsLastParagraph()) break;
    at.StepParagraph(true);
  }
  InsertPrintCommand(at, kPageNumberFormatCommand, 0).GetParagraph().SetText(u"{P##}A");
  for (const auto& [page, shown] : {std::pair{"1", u"one"},
                                    {"3", u"three"},
                                    {"7", u"two"},
                                    {"7a", u"four"},
                                    {"7", u"two"},
                                    {"8", u"four"}}) {
    GoToPageLine(keyboard.edit, page, 1);
    EXPECT_EQ(cursor.GetParagraphText(), shown) << page;
    EXPECT_EQ(cursor.IsAtParagraphTextStart(), std::string_view(page) != "8") << page;
  }
}

TEST_F(EditingKeys, ReturnGoesOnOrBeginsAParagraph) {
  Check({{"go|od\nday", "<Return>", "good\n|day"}, {"good|", "<Return>", "good\n|"}});
}

TEST_F(EditingKeys, ReturnOpensNoProgram) {
  const TempFolder folder;
  Keyboard keyboard("|exhibit.pdf");
  keyboard.document().SetPath(folder / "job.qvx");
  MakePrintCommand(keyboard.edit.cursor, kAttachmentCommand);
  const auto press = [&] {
    keyboard.edit.cursor.MoveToParagraphStart();
    keyboard.Press("<Return>");
    return keyboard.opened;
  };
  press();  // the file doesn't exist yet
  const auto exhibit = folder.Write("exhibit.pdf", "%PDF");
  EXPECT_THAT(press(), testing::IsEmpty()) << "nobody has said yes";
  EXPECT_THAT(prompts.questions().back().text, testing::HasSubstr(exhibit.parent_path().string()));
  prompts.Answer(0, Answer::kYes);
  EXPECT_THAT(press(), testing::ElementsAre(exhibit));

  keyboard.document().GetFirstParagraph().SetText(u"run.sh");
  folder.Write("run.sh", "rm");
  EXPECT_THAT(press(), testing::SizeIs(1));
}

TEST_F(EditingKeys, MarksAtTheEndReplaceWhatWasThere) {
  Check({
      {"yes, |sir,\nNext", "<Period>", "yes, sir.|\nNext"},
      {"yes, |sir,", "<Question>", "yes, sir?|"},
      {"so |he \"said,\"", "<Period>", "so he \"said.|\""},
      {"on|e.  Two", "<Question>", "one?  |Two"},
      {"on|e.  Two", "<Period>", "one.  |Two"},
      {"|so 50%", "<Period>", "so 50%.|"},
      {"|ten (10)", "<Period>", "ten (10).|"},
      {"|ten (10).", "<Question>", "ten (10)?|"},
      {"|so (he nods.)", "<Question>", "so (he nods?|)"},
      {"|the Smiths',", "<Period>", "the Smiths'.|"},
      {"|at 3 p.m.", "<Question>", "at 3 p.m.?|"},
      {"|at 3 p.m.,", "<Period>", "at 3 p.m.|"},
      {"|at 3 p.m.  Yes", "<Question>", "at 3 p.m.?  |Yes"},
      {"and |then", "<Dash>", "and then~--|"},
      {"New |York City", "<Lockspace>", "New~York |City"},
      {"a|b", "<Tab>", "a%|b"},
  });
}

TEST_F(EditingKeys, TypeTextOffersWhatWasTypedBefore) {
  Keyboard keyboard("the |katt sat");
  user.settings.keyboard.letterkeys = true;
  keyboard.Press("<TypeText>");
  EXPECT_FALSE(AreLetterkeysOn(keyboard.edit));
  EXPECT_TRUE(user.settings.keyboard.letterkeys) << "who quits now keeps the setting";
  keyboard.Press("cat<Return>");
  EXPECT_TRUE(AreLetterkeysOn(keyboard.edit));

  Keyboard again("the |katt sat");
  again.Press("<TypeText>");
  EXPECT_EQ(again.edit.typing.offered, u"cat");
  EXPECT_EQ(again.Shown(), "the |katt sat") << "who saves or prints now has no word of it";
  for (const char* key : {"<Bksp>", "<Del>", "<DelWord>", "<Undo>", "<Abort>"}) {
    SCOPED_TRACE(key);
    again.Press("<TypeText>").Press(key);
    EXPECT_EQ(again.edit.typing.offered, u"");
    EXPECT_EQ(again.Shown(), "the |katt sat");
  }
  EXPECT_EQ(again.Press("<TypeText>dog.<Return>").Shown(), "the dog.|katt sat");

  Keyboard accepted("the |katt sat");
  EXPECT_EQ(accepted.Press("<TypeText><Return><Return>").Shown(), "the cat |sat");

  Keyboard typed("on |main street");
  EXPECT_EQ(typed.Press("<TypeText>Broad<Return><Return>").Shown(), "on Broad |street");

  // The list of corrections can't store this letter, so it must not offer the word with another
  // one.
  Keyboard named("by |Dvorak");
  named.Press("<TypeText>Dvo");
  TypeChar(named.edit, u'\u0159');
  named.Press("ak<Return>");
  EXPECT_EQ(Keyboard("by |Dvorak").Press("<TypeText>").Shown(), "by |Dvorak");
}

TEST_F(EditingKeys, SentencesAndMarksAreFound) {
  Check({
      {"M|r. Smith left.  He ran.", "<Next>", "Mr. Smith left.  |He ran."},
      {"He s|aid \"no.\"  Then left.", "<Next>", "He said \"no.\"  |Then left."},
      {"Di|d he?\nYes.", "<Next>", "Did he?\n|Yes."},
      {"One.  Two |now.", "<Previous>", "One.  |Two now."},
      {"One.  Two.\n|Yes.", "<Previous>", "One.  |Two.\nYes."},
      {"on|e, don't; two", "<NextMark><NextMark>", "one, don't; |two"},
      {"one, don't; t|wo", "<PreviousMark>", "one, don't; |two"},
      {"|one", "<Home><Home>", "^one"},
      {"one t|wo\nsix\nten four", "<Down><Down>", "one two\nsix\nten f|our"},
      {"one\ntw|o\nten", "<PghUp><PghUp>", "|one\ntwo\nten"},
      {"on|e\ntwo", "<Bottom>", "one\ntwo|"},
      {"on|e\ntwo", "<Bottom><Back>", "on|e\ntwo"},
  });
}

TEST_F(EditingKeys, BlocksGrowByWordsAndMoves) {
  constexpr struct {
    const char* before;
    const char* keys;
    const char* marked;
  } kCases[] = {
      {"go|od day, sir", "<Mark>", "od"},
      {"go|od day, sir", "<Mark><Mark>", "od day"},
      {"good| day", "<Mark>", " "},
      {"good| day", "<Mark><Mark>", " day"},
      {"^good", "<Mark>", "g"},
      {"good |day sir", "<MarkWord><MarkWord>", "day sir"},
      {"good |day sir", "<MarkWord><Left>", ""},
      {"good |J.D. sir", "<MarkWord>", "J.D. "},
      {"good |day sir", "<Mark><Left>", "da"},
      {"good day |sir", "<MarkWord><MarkBack>", "day sir"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.before) + "  " + c.keys);
    Keyboard keyboard(c.before);
    keyboard.Press(c.keys);
    EXPECT_EQ(WStringToStdString(GetBlockText(keyboard.edit.block)), c.marked);
  }
}

TEST_F(EditingKeys, MuchIsDeletedOnlyAfterAQuestion) {
  constexpr int kDeleteThatMuch = 5049;
  std::string text = "|one";
  for (int i = 0; i < 8; ++i) text += "\nmore";
  Keyboard keyboard(text + "\ntwo");
  const auto before = keyboard.Content();
  prompts.Answer(kDeleteThatMuch, {Answer::kNo, Answer::kNo, Answer::kYes});
  keyboard.Mark("ne", "tw").Press("<Del>x");
  EXPECT_EQ(keyboard.Content(), before);
  EXPECT_EQ(keyboard.Mark("ne", "tw").Press("x").Shown(), "ox|o");
  keyboard.Press("<Undo>");
  EXPECT_EQ(keyboard.Content(), before);
}

}  // namespace
}  // namespace quorvex
