#include <gmock/gmock.h>

#include "document/editing/delete_range.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/markup.h"
#include "document/model/translation_moves.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

TEST(SplitParagraph, KeepsWhatIsInForceAndTheStrokesOfEveryLetter) {
  constexpr struct {
    const char* before;
    const char* after;
    const char* strokes;
  } kCases[] = {
      {"[redact]secret| plan", "[redact]secret\n[redact]| plan", "|"},
      {"[font2]lo|ud", "[font2]lo\n[font2]|ud", "|"},
      {"[redact]secret[txt]| plan", "[redact]secret\n[txt]| plan", "|"},
      {"[type]all|", "[type]all\n|", "|"},
      // The strokes of a translation go with its text; if it is cut in two, they stay with the
      // first half.
      {"<1>Good <2>|morning <1>sir", "<1>Good \n<2>|morning <1>sir", "1|2 3 4"},
      {"<1>Good <2>mor|ning <1>sir", "<1>Good <2>mor\n|ning <1>sir", "1 2 3|4"},
      // Before the start of a paragraph, all strokes move down, including those that began it.
      {"^(1)<1>What", "\n(1)<1>|What", "|1 2"},
      {"(1)|What <1>time", "\n(1)|What <1>time", "|1 2"},
      {"(1)|<1>What", "(1)\n<1>|What", "1|2"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    SplitParagraph(*t.at);
    EXPECT_EQ(ToMarkup(t), c.after);
    EXPECT_EQ(StrokesOf(*t.document), c.strokes);
  }
}

/// Words that were moved have times of elsewhere, but viewers order paragraphs by theirs.
TEST(SplitParagraph, KeepsParagraphsInTheOrderOfTheirTimes) {
  for (const auto& [stroke, expected] : {std::pair(5, 10), std::pair(15, 15), std::pair(30, 20)}) {
    const MarkedTranscript t = FromMarkup("<1>a <1>|b\nc");
    CParagraph& first = t.document->GetFirstParagraph();
    const auto at_second = [](int second) {
      return ParagraphTime{{9, 0, static_cast<std::uint8_t>(second), 0}};
    };
    first.SetTimeStamp(at_second(10));
    first.Next()->SetTimeStamp(at_second(20));
    ParagraphUnit unit = first.GetUnit(1);
    unit.time = at_second(stroke).time;
    first.SetUnit(1, unit);
    SplitParagraph(*t.at);
    EXPECT_EQ(first.Next()->GetTimeStamp().time.second, expected);
  }
}

TEST(JoinWithPreviousParagraph, KeepsStrokesFontAndKindOfEveryLetter) {
  constexpr struct {
    const char* before;
    const char* after;
  } kCases[] = {
      {"<1>Good \n<2>mor|ning", "<1>Good <2>mor|ning"},
      {"<1>Good\n(2)mor|ning", "<1>Good<2>mor|ning"},
      {"[redact]secret\npl|an", "[redact]secret[txt]pl|an"},
      {"[font2]loud\npl|an", "[font2]loud[font0]pl|an"},
      {"first\n^second", "first|second"},
      {"|first", "|first"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    JoinWithPreviousParagraph(*t.at);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(JoinWithPreviousParagraph, CountsStrokesThatWaitForTheirText) {
  const MarkedTranscript t = FromMarkup("<1>a\n<1>b|");
  t.document->GetFirstParagraph().AppendUnit({});
  JoinWithPreviousParagraph(*t.at);
  EXPECT_EQ(ToMarkup(t), "<1>a<1><1>b|");
}

TEST(JoinWithPreviousParagraph, MovesUnitsThatCountForNothing) {
  const MarkedTranscript t = FromMarkup("<1>a\n<1>b|");
  ParagraphUnit deleted = t.at->GetStrokeUnit(0);
  deleted.mark = 1;
  t.at->GetParagraph().SetUnit(0, deleted);
  JoinWithPreviousParagraph(*t.at);
  EXPECT_EQ(StrokesOf(*t.document), "1 2");
}

TEST(InsertTypedText, LeavesTheKindOfTheTextAroundIt) {
  constexpr struct {
    const char* before;
    int type;
    const char* after;
  } kCases[] = {
      {"ab|cd", kTypedText, "ab[type]X[txt]|cd"},
      {"ab|", kTypedText, "ab[type]X|"},
      {"[type]ab|cd", kTypedText, "[type]abX|cd"},
      // The new letter comes behind the one before it, and in front of codes that belong to the
      // next.
      {"[type]ab[txt]|cd", kTypedText, "[type]abX|[txt]cd"},
      {"<1>ab <1>|cd", kTypedText, "<1>ab [type]X[txt]|<1>cd"},
      {"^abc", kPlainText, "X|abc"},
      {"[redact]se|cret[txt] plan", kTypedText, "[redact]seX|cret[txt] plan"},
      {"[redact]<1>a <1>|secret", kTypedText, "[redact]<1>a X|<1>secret"},
      {"[redact]secret|[txt] plan", kTypedText, "[redact]secret[type]X|[txt] plan"},
      {"[un]ab|cd", kPlainText, "[un]ab[txt]X[un]|cd"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    InsertTypedText(*t.at, "X", c.type);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(InsertTypedText, TakesAnyCharacter) {
  const MarkedTranscript t = FromMarkup("a|b");
  InsertTypedText(*t.at, u"\u0416\u4E2D", kPlainText);
  SplitParagraph(*t.at);
  JoinWithPreviousParagraph(*t.at);
  EXPECT_EQ(t.document->GetFirstParagraph().GetText(), u"a\u0416\u4E2Db");
}

TEST(DeleteChars, KeepsStrokesForWhatFollows) {
  constexpr struct {
    const char* before;
    int count;
    const char* after;
  } kCases[] = {
      {"<3>a|bc<2>def", 2, "<3>a<2>|def"},
      {"|<3>abc<2>def", 3, "<3><2>|def"},
      {"<3>ab|c<2>def<1>g", 4, "<3>ab<2><1>|g"},
      {"(1)x|y<2>def", 2, "(1)x<2>|ef"},
      {"ab|[redact]cd[txt]ef", 1, "ab[redact]|d[txt]ef"},
      {"<1>ab|cd", 99, "<1>ab|"},
      {"<1>ab|", 1, "<1>ab|"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    const std::string strokes = StrokesOf(*t.document);
    DeleteChars(*t.at, c.count);
    EXPECT_EQ(ToMarkup(t), c.after);
    EXPECT_EQ(StrokesOf(*t.document), strokes);
  }
}

TEST(DeleteRange, TellsHowManyStrokesWaitForCodes) {
  constexpr struct {
    const char* before;
    const char* end;  ///< where the range ends: in front of this text
    const char* after;
    int strokes;
    const char* units;
  } kCases[] = {
      {"<1>a|b<2>cd<3>ef", "f", "<1>a|f", 5, "1 2 3 4 5 6"},
      {"<1>a|b<2>cd\n<3>ef", "f", "<1>a|f", 5, "1 2 3 4 5 6"},
      {"<1>a|b<1>c\n<2>d\n<3>ef", "f", "<1>a|f", 6, "1 2 3 4 5 6 7"},
      {"a\n^b[redact]cd", "d", "a|[redact]d", 0, ""},
      {"ab|", "a", "ab|", 0, ""},
  };
  ScriptedPrompts prompts;
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    CDocHandle end(*t.document);
    while (end.GetParagraph().GetPlainText(end.GetCharIndex()).find(StdStringToWString(c.end)) !=
           0) {
      ASSERT_TRUE(end.MoveChars(1));
    }
    EXPECT_EQ(DeleteRange(*t.at, end), c.strokes);
    EXPECT_EQ(ToMarkup(t), c.after);
    EXPECT_EQ(StrokesOf(*t.document), c.units);
  }
}

TEST(DeleteRange, StopsBehindAWholeParagraphWhenCancelled) {
  ScriptedPrompts prompts;
  prompts.CancelProgressAfter(1);
  const MarkedTranscript t = FromMarkup("a|b\ncd\nef\ngh");
  CDocHandle end(*t.document);
  end.MoveToDocumentEnd();
  EXPECT_EQ(DeleteRange(*t.at, end), 0);
  EXPECT_EQ(ToMarkup(t), "a|cd\nef\ngh");
}

}  // namespace
}  // namespace quorvex
