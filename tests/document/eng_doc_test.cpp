#include "document/eng_doc.h"

#include <gmock/gmock.h>

#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/markup.h"
#include "document/pages/pagination.h"
#include "document/session_stub.h"
#include "string_ids/core.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(CEngDoc, KnowsWhatHasChangedWhoeverChangedIt) {
  const MarkedTranscript t = FromMarkup("<1>one\ntwo\nthree|");
  CEngDoc& document = *t.document;
  const auto changed_by = [&](auto edit) {
    document.TakeChanges();
    const std::uint64_t before = document.revision();
    edit();
    EXPECT_GT(document.revision(), before);
    return document.TakeChanges().paragraphs;
  };
  CParagraph& first = document.GetFirstParagraph();
  EXPECT_THAT(changed_by([&] { first.SetFormat(2); }), ElementsAre(Pair(1, true)));
  EXPECT_THAT(changed_by([&] { first.SetStrokeUnit(0, {}); }), ElementsAre(Pair(1, true)));
  EXPECT_THAT(changed_by([&] { first.SetCharAt(1, u'O'); }), ElementsAre(Pair(1, true)));
  EXPECT_THAT(changed_by([&] { JoinWithPreviousParagraph(*t.at); }),
              ElementsAre(Pair(2, true), Pair(3, false)));

  // Counting pages and setting a value that is there already must not count as changes.
  const std::uint64_t before = document.revision();
  document.pagination().GetFirstLine(document.GetLastParagraph());
  first.SetFormat(2);
  EXPECT_EQ(document.revision(), before);

  // After a failed save, its changes count as unsaved again. A paragraph that was deleted meanwhile
  // stays deleted.
  first.SetFormat(1);
  const UnsavedChanges saving = document.TakeChanges();
  document.MarkParagraphChanged(1, false);
  document.ReturnChanges(saving);
  EXPECT_THAT(document.changes().paragraphs, ElementsAre(Pair(1, false)));
}

TEST(CEngDoc, NeverGivesAnIdTwice) {
  CEngDoc document;
  CParagraph& first = document.GetFirstParagraph();
  EXPECT_EQ(document.CreateParagraph(first, 500).GetId(), 500);
  EXPECT_EQ(document.CreateParagraph(first, 500).GetId(), 501);
  EXPECT_EQ(document.CreateParagraph(first).GetId(), 502);
  EXPECT_FALSE(document.RenumberParagraph(502, 501));
  EXPECT_TRUE(document.RenumberParagraph(502, 7));
  document.AddIdAlias(99, 7);
  EXPECT_EQ(document.GetParagraphById(99), document.GetParagraphById(7));

  // Paragraph ids as in a damaged file: used twice, missing, or out of range.
  document.SetParagraphs({{.id = 3}, {.id = 3}, {.id = -5}, {.id = 0x7FFFFFFF}, {.id = 4}});
  EXPECT_EQ(document.GetParagraphCount(), 5);
  EXPECT_EQ(document.GetFirstParagraph().GetId(), 3);
  EXPECT_EQ(document.GetLastParagraph().GetId(), 4);
}

TEST(CEngDoc, KeepsPositionsWhenTheirParagraphGoes) {
  const MarkedTranscript t = FromMarkup("one\ntw|o\nthree");
  CEngDoc& document = *t.document;
  document.RemoveParagraph(t.at->GetParagraph());
  EXPECT_EQ(ToMarkup(t), "one\n|three");
  document.RemoveParagraph(t.at->GetParagraph());
  EXPECT_EQ(ToMarkup(t), "one|");
  document.CreateParagraph(t.at->GetParagraph());
  document.RemoveParagraph(t.at->GetParagraph());
  EXPECT_EQ(ToMarkup(t), "|\n") << "the first one only loses its text";
  document.SetParagraphs({{.text = u"new"}});
  EXPECT_EQ(ToMarkup(t), "|new");
}

TEST(CEngDoc, OrdersPositionsHoweverManyParagraphsCameBetween) {
  CEngDoc document;
  const CDocHandle first(document);
  CDocHandle last(document, document.CreateParagraph(document.GetFirstParagraph()));
  for (int i = 0; i < 200; ++i) {
    CDocHandle between(document, document.CreateParagraph(document.GetFirstParagraph()));
    ASSERT_TRUE(first.IsBefore(between) && between.IsBefore(last) && last.IsAfter(first));
  }
}

TEST(CEngDoc, WarnsOnceWhenNothingWillBeSaved) {
  ScriptedPrompts prompts;
  const MarkedTranscript t = FromMarkup("one|");
  t.document->DisableSaving();
  InsertTypedText(*t.at, "X", kTypedText);
  SplitParagraph(*t.at);
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kReadOnlyNotSaved));
}

TEST(SharedParagraph, HasSumsThatPeersComputeAlike) {
  const MarkedTranscript t = FromMarkup("<1>one|");
  CParagraph& paragraph = t.at->GetParagraph();
  paragraph.SetAttributes({.format = 3, .label = 2, .font = 1, .spacing = 2});
  EXPECT_EQ(paragraph.BuildPropertyString(), u"t0/e0/p0/f3/l2/s2/c0/b0/n1");
  const ParagraphAttributes attributes = paragraph.attributes();
  paragraph.SetAttributes({});
  paragraph.ApplyPropertyString(u"//x9/t0/e0/p0/f3/l2/s2/c0/b0/n1");
  EXPECT_EQ(paragraph.attributes(), attributes);

  // The expected values are calculated here by the rule h ^= (h << 6) + (h >> 2) + v + 0x9E3779B9.
  CEngDoc empty;
  EXPECT_EQ(empty.GetFirstParagraph().GetUnitsHash(), 0u);
  ParagraphUnit unit;
  unit.mark = 0xFF;
  empty.GetFirstParagraph().AppendUnit(unit);
  std::uint32_t sum = 0xFFFFFFFFu + 0x9E3779B9u;
  for (int i = 0; i < 15; ++i) sum ^= (sum << 6) + (sum >> 2) + 0x9E3779B9u;
  EXPECT_EQ(empty.GetFirstParagraph().GetUnitsHash(), sum);

  const std::uint32_t before = paragraph.GetTextHash();
  paragraph.InsertText(u"X", 0);
  EXPECT_EQ(paragraph.GetTextHash(), before);  // the hash is that of the text which peers have
  paragraph.SetFlags(kTextPart);
  EXPECT_NE(paragraph.GetTextHash(), before);
}

TEST(SharedParagraph, SendsTheChangeWithALittleAroundIt) {
  const MarkedTranscript t = FromMarkup("abcdefghijklmno|pqrstuvwxyz");
  CParagraph& paragraph = t.at->GetParagraph();
  paragraph.TakeSentSnapshot();
  paragraph.SetCharAt(10, u'K');
  const CParagraph::ChangedSpan span = paragraph.GetChangedSpan();
  EXPECT_EQ(span.index, 5);
  EXPECT_EQ(span.sent, u"fghijklmnop");
  EXPECT_EQ(span.now, u"fghijKlmnop");
}

TEST(SharedParagraph, GoesOutWhenTheCursorLeavesIt) {
  const MarkedTranscript t = FromMarkup("one|\ntwo");
  SessionStub session(*t.document);
  t.document->SetCursor(t.at.get());
  InsertTypedText(*t.at, "X", kPlainText);
  t.at->GetParagraph().SetFormat(2);
  CDocHandle other(*t.at);
  other.StepParagraph(true);
  EXPECT_THAT(session.sent, ElementsAre());
  t.at->MoveLine(true);
  EXPECT_THAT(session.sent, ElementsAre("header", "mod"));

  // Changes of a guest are saved by the host.
  session.host = false;
  t.document->MarkParagraphChanged(1);
  EXPECT_TRUE(t.document->changes().header);
  EXPECT_TRUE(t.document->changes().paragraphs.empty());
}

}  // namespace
}  // namespace quorvex
