#include "editor/paragraph_styles.h"

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/model/paragraph_label.h"
#include "editor/keyboard.h"

namespace quorvex {
namespace {

class ParagraphStyles : public testing::Test, protected Desk {
 protected:
  static std::string FormatsOf(const Keyboard& keyboard) {
    std::string formats;
    for (const ParagraphContent& paragraph : keyboard.Content()) {
      formats += std::to_string(paragraph.attributes.format) + " ";
    }
    return formats;
  }
  static std::string Lines(const CEngDoc& document) {
    std::u16string lines;
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      lines += GetLabelText(document, *at) + at->GetPlainText() + u'|';
    }
    return WideToUtf8(lines);
  }
};

TEST_F(ParagraphStyles, CloseOneSentenceAndBeginTheNext) {
  const struct {
    const char* before;
    std::initializer_list<int> formats;
    const char* keys;
    const char* after;
    const char* formats_after;
  } cases[] = {
      {"Were you there |yes", {1}, "<A>", "Were you there? \n|Yes", "1 2 "},
      {"I was, |where", {2}, "<Q>", "I was. \n|Where", "2 1 "},
      {"I was.|", {2}, "<Q>", "I was.\n|", "2 1 "},
      {"I was~--|", {2}, "<Q>", "I was~--\n|", "2 1 "},
      {"I was 40~|", {2}, "<Q>", "I was 40.~\n|", "2 1 "},
      {"I was |there", {2}, "<NewPgh>", "I was. \n|There", "2 5 "},
      {"one |two", {0}, "<Q>", "one \n|Two", "0 1 "},
      // The mark and the blanks behind a word stay with it.
      {"On the record|.  counsel", {2}, "<Q>", "On the record.  \n|Counsel", "2 1 "},
      {"It was dark| and I", {2}, "<Q>", "It was dark. \n|And I", "2 1 "},
      {"The record|.", {2}, "<Q>", "The record.\n|", "2 1 "},
      {"Where was|n't it", {1}, "<A>", "Where was?\n|N't it", "1 2 "},
      // Before the start of a paragraph, the command changes that paragraph and those that continue
      // it.
      {"^one\ntwo\nthree\nfour\nfive",
       {1, 4, 7, 4, 1},
       "<A>",
       "^one\ntwo\nthree\nfour\nfive",
       "2 5 7 5 1 "},
      // A format that has no continuation of its own uses that of the paragraph before.
      {"one\ntwo\n^six", {3, 7, 7}, "<NewPgh>", "one\ntwo\n^six", "3 7 6 "},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.before) + "  " + c.keys);
    Keyboard keyboard(c.before);
    keyboard.Formats(c.formats);
    const auto before = keyboard.Content();
    EXPECT_EQ(keyboard.Press(c.keys).Shown(), c.after);
    EXPECT_EQ(FormatsOf(keyboard), c.formats_after);
    EXPECT_TRUE(keyboard.edit.Undo());
    EXPECT_EQ(keyboard.Content(), before);
  }
}

TEST_F(ParagraphStyles, MarkedWordsGoToWhoeverHasSaidThem) {
  const struct {
    const char* first;
    const char* behind;
    const char* after;
  } cases[] = {
      {"Yes.", "Yes.", "Q.Who?|MR. LEE:  Yes.  |A.Mr. Poe did.  No.|Q.When?|"},
      {"Mr.", "did.", "Q.Who?|A.Yes.  |MR. LEE:  Mr. Poe did.  |A.No.|Q.When?|"},
      {"Mr.", "did.  ", "Q.Who?|A.Yes.  |MR. LEE:  Mr. Poe did.  |A.No.|Q.When?|"},
      {"Mr.", "did", "Q.Who?|A.Yes.  |MR. LEE:  Mr. Poe did.  |A.No.|Q.When?|"},
      {"Mr.", "Mr.", "Q.Who?|A.Yes.  |MR. LEE:  Mr. Poe did.  No.|Q.When?|"},
      {"Who?", "No.", "MR. LEE:  Who?|MR. LEE:  Yes.  Mr. Poe did.  No.|Q.When?|"},
      // "Next sentence" goes to the next speaker's first letter.
      {"No.", nullptr, "Q.Who?|A.Yes.  Mr. Poe did.  |MR. LEE:  No.|Q.When?|"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    Keyboard keyboard("Who?\nYes.  Mr. Poe did.  No.\nWhen?");
    keyboard.Formats({1, 2, 1});
    const auto before = keyboard.Content();
    keyboard.Mark(c.first, c.behind ? c.behind : c.first);
    if (!c.behind) {
      CDocHandle next(keyboard.document(), keyboard.document().GetLastParagraph());
      next.MoveToParagraphStart();
      keyboard.edit.block.ExtendTo(next);
    }
    ChangeParagraphStyle(keyboard.edit, kSpeakerFormat, u"MR. LEE");
    EXPECT_EQ(Lines(keyboard.document()), c.after);
    EXPECT_TRUE(keyboard.edit.Undo());
    EXPECT_EQ(keyboard.Content(), before);
  }
}

TEST_F(ParagraphStyles, AMarkedAsideStandsAlone) {
  for (const bool picks_format : {false, true}) {
    Keyboard keyboard("Where?\nThere.  (Witness points.)  At home.\nWhen?");
    keyboard.Formats({1, 2, 1}).Mark("(Witness", "points.)");
    picks_format ? FormatBlock(keyboard.edit, kParentheticalFormat)
                 : ChangeParagraphStyle(keyboard.edit, kParentheticalFormat);
    EXPECT_EQ(Lines(keyboard.document()),
              "Q.Where?|A.There.  |(Witness points.)  |A.At home.|Q.When?|");
  }
}

/// The objection or question that the reporter has missed. Without words, a by-line tells who asks
/// from there on.
TEST_F(ParagraphStyles, WhatIsTypedIntoANewByLineIsSpeech) {
  const struct {
    const char* before;
    std::initializer_list<int> formats;
    int style;
    const char* keys;
    const char* after;
  } cases[] = {
      {"Yes.|\nWhen", {2, 1}, kSpeakerFormat, "", "A.Yes.|BY MR. LEE:|Q.When|"},
      {"Yes.|\nWhen", {2, 1}, kSpeakerFormat, "no", "A.Yes.|MR. LEE:  No|Q.When|"},
      {"Yes.|\nWhen", {2, 1}, kSpeakerFormat, "<Right><Left>no", "A.Yes.|MR. LEE:  No|Q.When|"},
      {"Yes.|\nObjection.", {2, 3}, kQuestionFormat, "so", "A.Yes.|Q.So|MR. LEE:  Objection.|"},
  };
  // At the first word of a question, too.
  Keyboard asked("Yes.\n|When");
  asked.Formats({2, 1});
  ChangeParagraphStyle(asked.edit, kSpeakerFormat, u"MR. LEE");
  EXPECT_EQ(Lines(asked.document()), "A.Yes.|Q     (By Mr. Lee:) When|");

  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.before) + "  " + c.keys);
    Keyboard keyboard(c.before);
    keyboard.Formats(c.formats);
    CDocHandle last(keyboard.document(), keyboard.document().GetLastParagraph());
    if (c.style == kQuestionFormat) SetSpeakerLabel(last, u"MR. LEE");
    const auto before = keyboard.Content();
    ChangeParagraphStyle(keyboard.edit, c.style,
                         c.style == kSpeakerFormat ? std::optional(u"MR. LEE") : std::nullopt);
    keyboard.Press(c.keys);
    EXPECT_EQ(Lines(keyboard.document()), c.after);
    while (keyboard.edit.Undo()) {
    }
    EXPECT_EQ(keyboard.Content(), before);
  }
}

TEST_F(ParagraphStyles, SpeakersGetTheirName) {
  Keyboard keyboard("Is that so |I object");
  keyboard.Formats({1});
  ChangeParagraphStyle(keyboard.edit, kSpeakerFormat, u"MR. J_ONES");
  EXPECT_EQ(keyboard.Shown(), "Is that so? \n|I object");
  EXPECT_EQ(keyboard.edit.cursor.GetLabelText(), u"MR. JONES:  ");

  // The paragraph dialog changes only the speaker and keeps the format.
  SetParagraphLook(keyboard.edit, {.format = kSpeakerContinuation, .spacing = 1});
  SetParagraphSpeaker(keyboard.edit, u"THE COURT");
  EXPECT_EQ(keyboard.edit.cursor.GetParagraphFormat(), kSpeakerContinuation);
  EXPECT_TRUE(keyboard.edit.cursor.GetLabelText().starts_with(u"THE COURT"));

  SetParagraphLook(keyboard.edit, {.format = kSpeakerFormat});
  SetParagraphSpeaker(keyboard.edit, u"");
  EXPECT_EQ(keyboard.edit.cursor.GetLabelText(), u"THE COURT:  ") << "nobody was chosen";
}

/// The empty question and the words below it are one paragraph then.
TEST_F(ParagraphStyles, ASpeakerNamedBelowAnEmptyQuestionStandsInItsByLine) {
  Keyboard keyboard("one\n\n|two\nsix");
  keyboard.Formats({kAnswerFormat, kQuestionFormat, kQuestionContinuation, kAnswerFormat});
  SetParagraphSpeaker(keyboard.edit, u"THE COURT");
  EXPECT_EQ(keyboard.Shown(), "one\n|Two\nsix");
  EXPECT_EQ(FormatsOf(keyboard), "2 11 2 ");
  EXPECT_TRUE(keyboard.edit.cursor.GetLabelText().ends_with(u"(By The Court:) "));
  keyboard.edit.cursor.MoveToDocumentEnd();
  EXPECT_EQ(keyboard.edit.cursor.GetAbsLine(), 2);
}

TEST_F(ParagraphStyles, BlocksAreFormattedToTheirLastParagraph) {
  Keyboard keyboard("one\ntwo\nsix");
  const auto before = keyboard.Content();
  keyboard.Mark("wo", "si");
  FormatBlock(keyboard.edit, kCenteredFormat);
  EXPECT_EQ(FormatsOf(keyboard), "0 8 8 ");
  keyboard.Mark("one", "two").Press("<Single>");
  EXPECT_EQ(keyboard.Content()[0].attributes.spacing, 1);
  EXPECT_EQ(keyboard.Content()[1].attributes.spacing, 1);
  keyboard.Press("<Undo><Undo>");
  EXPECT_EQ(keyboard.Content(), before);
}

/// It is shown like a block, and goes when any other command comes.
TEST_F(ParagraphStyles, AnOfferedCorrectionIsNoBlock) {
  user.RecordTrackedCorrection("there", "their");
  Keyboard keyboard("one\n|there");
  keyboard.Press("<TypeText>");
  ASSERT_EQ(keyboard.edit.typing.offered, u"their");
  ASSERT_FALSE(keyboard.edit.block.Exists());
  SetParagraphLook(keyboard.edit, {.format = kCenteredFormat});
  EXPECT_EQ(keyboard.edit.typing.offered, u"");
  EXPECT_EQ(keyboard.Shown(), "one\n|there");
  EXPECT_EQ(FormatsOf(keyboard), "0 8 ");
}

}  // namespace
}  // namespace quorvex
