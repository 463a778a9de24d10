#include "document/editing/undo.h"

#include <random>

#include <gmock/gmock.h>

#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/markup.h"
#include "document/session_stub.h"

namespace quorvex {
namespace {

template <typename Edit>
CUndo Record(const CDocHandle& at, Edit edit) {
  CUndo step(at);
  const auto recording = step.Record();
  edit();
  return step;
}

// The random edits test that every edit is undone completely. These tests are about everything else
// that an undo step does.

TEST(Undo, TakesARunOfTypingBackAtOnce) {
  const MarkedTranscript t = FromMarkup("<1>good| day");
  CUndo step(*t.at);
  for (const char16_t letter : {u'n', u'e', u's', u's'}) {
    const auto recording = step.Record();
    InsertTypedText(*t.at, std::u16string(1, letter), kTypedText);
  }
  EXPECT_TRUE(step.Undo());
  EXPECT_EQ(ToMarkup(t), "<1>good| day");
  EXPECT_FALSE(step.Undo());
}

TEST(Undo, LeavesWhatOthersHaveWrittenSince) {
  const MarkedTranscript t = FromMarkup("go|od\nday");
  CUndo typed = Record(*t.at, [&] { InsertTypedText(*t.at, "X", kPlainText); });
  CDocHandle elsewhere(*t.document);
  elsewhere.MoveToDocumentEnd();
  elsewhere.GetParagraph().AppendUnit({});
  {
    // A stroke has meanwhile been written into the same paragraph, so the step can't be undone.
    CUndo split = Record(elsewhere, [&] { SplitParagraph(elsewhere); });
    elsewhere.StepParagraph(false);
    elsewhere.GetParagraph().AppendUnit({});
    EXPECT_FALSE(split.Undo());
    EXPECT_EQ(ToMarkup(*t.document), "goXod\nday\n");
  }
  EXPECT_TRUE(typed.Undo());
  EXPECT_EQ(ToMarkup(*t.document), "good\nday\n");
}

TEST(Undo, PutsNoParagraphBackWhosePlaceIsGone) {
  const MarkedTranscript t = FromMarkup("one\ntwo\n|\nthree");
  CDocHandle two(*t.document, *t.at->GetParagraph().Previous());
  CUndo removed = Record(*t.at, [&] { t.document->RemoveParagraph(t.at->GetParagraph()); });
  JoinWithPreviousParagraph(two);
  EXPECT_FALSE(removed.Undo());
  EXPECT_EQ(ToMarkup(*t.document), "onetwo\nthree");
}

TEST(Undo, TellsPeersOfParagraphsThatComeAndGo) {
  const MarkedTranscript t = FromMarkup("good |day\nsir");
  SessionStub session(*t.document);
  CUndo split = Record(*t.at, [&] { SplitParagraph(*t.at); });
  EXPECT_EQ(ToMarkup(*t.document), "good \nday\nsir");
  session.sent.clear();
  EXPECT_TRUE(split.Undo());
  EXPECT_EQ(ToMarkup(*t.document), "good day\nsir");
  EXPECT_THAT(session.sent, testing::Contains("join"));

  CDocHandle last(*t.document);
  last.MoveToDocumentEnd();
  CUndo join = Record(last, [&] { JoinWithPreviousParagraph(last); });
  session.sent.clear();
  EXPECT_TRUE(join.Undo());
  EXPECT_EQ(ToMarkup(*t.document), "good day\nsir");
  EXPECT_THAT(session.sent, testing::Contains("split"));
}

/// In a shared session, paragraphs that are restored get new ids. Nothing else may be different.
TEST(Undo, GivesBackWholeStepsInASession) {
  std::mt19937 random(3);
  const auto below = [&random](std::size_t limit) { return static_cast<int>(random() % limit); };
  const MarkedTranscript t = FromMarkup("<1>first\n<2>second\n|third\n[redact]fourth\nfifth");
  const SessionStub session(*t.document);
  const auto read = [&t] {
    std::vector<ParagraphContent> paragraphs = t.document->GetParagraphs();
    for (ParagraphContent& paragraph : paragraphs) paragraph.id = 0;
    return paragraphs;
  };
  for (int round = 0; round < 500; ++round) {
    SCOPED_TRACE(round);
    const std::string markup = ToMarkup(*t.document);
    const auto before = read();
    CUndo step = Record(*t.at, [&] {
      for (int i = below(5) + 1; i > 0; --i) {
        const auto paragraphs = t.document->GetParagraphs();
        CDocHandle at(*t.document);
        at.SetParagraphId(paragraphs[below(paragraphs.size())].id);
        at.SetCharIndex(below(at.GetParagraphLength() + 1));
        at.SkipToTextChar();
        switch (below(4)) {
          case 0:
            SplitParagraph(at);
            break;
          case 1:
            InsertTypedText(at, "x", kTypedText);
            break;
          default:
            JoinWithPreviousParagraph(at);
        }
      }
    });
    step.Undo();
    ASSERT_EQ(ToMarkup(*t.document), markup);
    ASSERT_TRUE(read() == before);
  }
}

}  // namespace
}  // namespace quorvex
