#include "document/editing/change_scope.h"

#include <gmock/gmock.h>

#include "document/editing/split_join.h"
#include "document/editing/undo.h"
#include "document/eng_doc.h"
#include "document/markup.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

struct SendingTranslation : TranslationSink {
  bool IsRunning() const override { return true; }
  bool HasStopped() const override { return false; }
  void Finish() override {}
  bool IsSendingOutput() const override { return true; }
  const CDocHandle* GetWritingPosition() const override { return nullptr; }
  void ResendParagraph(const CDocHandle&) override {}
};

TEST(ChangeOrigin, DecidesWhoLacksAChange) {
  const struct {
    ChangeOrigin origin;
    bool due_at_outputs, due_at_peers;
    const char* after_undo;
  } cases[] = {{ChangeOrigin::kUser, true, true, "one\ntwo"},
               {ChangeOrigin::kTranslator, false, true, "one\nXtwo"},
               {ChangeOrigin::kPeer, true, false, "one\nXtwo"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(static_cast<int>(c.origin));
    SendingTranslation translation;
    const MarkedTranscript t = FromMarkup("one|\ntwo");
    CEngDoc& document = *t.document;
    CParagraph& second = document.GetLastParagraph();
    second.SetFlags(kAllParts);
    document.TakeChanges();
    document.SetTranslation(&translation);
    document.SetAirMark(AirMark::kOnAir);

    CUndo step(*t.at);
    {
      const auto recording = step.Record();
      document.GetFirstParagraph().InsertText(u"a", 0);
      {
        const ChangeScope scope(document, c.origin);
        second.InsertText(u"X", 0);
      }
      document.GetFirstParagraph().InsertText(u"b", 0);
    }
    EXPECT_TRUE(document.TakeChanges().paragraphs.contains(second.GetId()));
    EXPECT_EQ(document.IsCorrected(second), c.due_at_outputs) << "saved or not";
    EXPECT_EQ(!second.TestFlags(kTextPart), c.due_at_peers);
    EXPECT_TRUE(step.Undo());
    EXPECT_EQ(ToMarkup(document), c.after_undo);
  }
}

TEST(ChangeOrigin, AParagraphThatGoesLeavesItsCorrectionToTheOneBefore) {
  SendingTranslation translation;
  const MarkedTranscript t = FromMarkup("one\ntwo|\nthree");
  t.document->SetTranslation(&translation);
  t.document->SetAirMark(AirMark::kOnAir);
  t.document->GetFirstParagraph().BeginOnAir();
  t.at->GetParagraph().SetText(u"");
  t.document->RemoveParagraph(t.at->GetParagraph());
  EXPECT_THAT(t.document->corrections(), ElementsAre(1));
}

TEST(ChangeOrigin, TheChangeLogKnowsWhoseLabelViewersStillLack) {
  SendingTranslation translation;
  const MarkedTranscript t = FromMarkup("one|\ntwo");
  CEngDoc& document = *t.document;
  document.SetLabels({u"", u"THE JURY:"});
  document.GetLastParagraph().SetLabel(1);
  document.SetTranslation(&translation);
  document.SetAirMark(AirMark::kOnAir);
  document.TakeChanges();
  document.SetLabels({u"", u"MR. LEE:"});
  EXPECT_THAT(document.TakeChanges().paragraphs,
              ElementsAre(testing::Pair(document.GetLastParagraph().GetId(), true)));
}

TEST(ChangeBatch, TellsTheViewsOnce) {
  struct View : DocumentObserver {
    void OnDocumentChanged(UpdateHint hint, const CDocHandle*) override { hints.push_back(hint); }
    std::vector<UpdateHint> hints;
  } view;
  const MarkedTranscript t = FromMarkup("one|");
  CEngDoc& document = *t.document;
  document.AddObserver(view);
  { const ChangeBatch nothing(document); }
  {
    const ChangeBatch batch(document);
    for (const UpdateHint hint : {UpdateHint::kText, UpdateHint::kFonts, UpdateHint::kText}) {
      const ChangeBatch inner(document);
      document.UpdateAllViews(hint, t.at.get());
    }
    EXPECT_THAT(view.hints, ElementsAre());
  }
  {
    const ChangeBatch unannounced(document);
    SplitParagraph(*t.at);
  }
  EXPECT_THAT(view.hints, ElementsAre(UpdateHint::kLayout, UpdateHint::kLayout));
}

}  // namespace
}  // namespace quorvex
