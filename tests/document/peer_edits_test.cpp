#include "document/sharing/peer_edits.h"

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/markup.h"
#include "document/sharing/paragraph_list.h"
#include "document/sharing/user_positions.h"

namespace quorvex {
namespace {

TEST(PeerEdits, TextIsFoundWhereTheCopiesDiffer) {
  constexpr std::uint32_t kOwn = 1, kOther = 2, kLive = 0;
  const struct {
    int paragraph;
    std::uint32_t hash;
    int index;
    const char16_t* old_text;
    const char16_t* new_text;
    bool fits;
    const char* after;
  } cases[] = {
      {1, kOwn, 0, u"cat", u"cart", true, "cart| or cat\na dog\nthe end"},
      {1, kOwn, -2, u"dog", u"hog", false, "cat| or cat\na hog\nthe end"},  // at the peer's cursor
      {1, kOther, 5, u"cat", u"cut", false, "cat| or cut\na dog\nthe end"},
      {1, kOther, 0, u"cow", u"ox", false, "cat| or cat\na dog\nthe end"},
      {9, kOther, 0, u"dog", u"", false, "cat| or cat\na \nthe end"},
      {1, kLive, 2, u"e end", u"e end now", true, "cat| or cat\na dog\nthe end now"},
      {3, kLive, 0, u"an end", u"an end too", true, "cat| or cat\na dog\nthe end too"},
      {3, kLive, 99, u"gone", u"gone!", true, "cat| or cat\na dog\nthe end!"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    const MarkedTranscript t = FromMarkup("cat| or cat\na dog\nthe end");
    CEngDoc& document = *t.document;
    TakeAllAsSent(document);
    ApplyUserPosition(document, u"ann", 2, 999);
    const std::uint32_t hash = c.hash == kOwn ? document.GetFirstParagraph().GetTextHash() : c.hash;
    EXPECT_EQ(
        ApplyTextChange(document, {u"ann", c.paragraph, hash, c.index}, c.old_text, c.new_text),
        c.fits);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

// A passage is redacted while a guest edits it. The guest had it as plain text, so the codes in the
// guest's change would end the redaction in the middle of it.
TEST(PeerEdits, WhatAGuestWritesIntoAPassageThatWasSealedMeanwhileIsSealed) {
  constexpr std::uint32_t kOther = 2, kLive = 0;
  const std::u16string typed = EncodeCode(kTypeCode, kTypedText);
  const std::u16string plain = EncodeCode(kTypeCode, kPlainText);
  const struct {
    std::u16string old_text;
    std::u16string new_text;
    const char* after;
  } cases[] = {
      {u"cat ran", u"cat " + typed + u"dog " + plain + u"ran", "the [redact]cat dog ran[txt] off|"},
      {u"cat ran", typed + u"dog" + plain + u" ran", "the [redact]dog ran[txt] off|"},
      {u"cat ran", typed + u"old " + plain + u"cat ran",
       "the [redact][type]old [txt][redact]cat ran[txt] off|"},
      {u"the ", u"the " + typed + u"old " + plain, "the [type]old [txt][redact]cat ran[txt] off|"},
      {u" off", typed + u" far" + plain + u" off", "the [redact]cat ran[txt][type] far[txt] off|"},
  };
  for (const auto& c : cases) {
    for (const std::uint32_t hash : {kOther, kLive}) {
      SCOPED_TRACE(c.after);
      const MarkedTranscript t = FromMarkup("the [redact]cat ran[txt] off|");
      TakeAllAsSent(*t.document);
      ApplyTextChange(*t.document, {u"ann", 1, hash, 0}, c.old_text, c.new_text);
      EXPECT_EQ(ToMarkup(t), c.after);
    }
  }
}

TEST(PeerEdits, AChangeThatWaitsIsStillSentAfterwards) {
  const MarkedTranscript t = FromMarkup("one two three four five six");
  CParagraph& paragraph = t.document->GetFirstParagraph();
  TakeAllAsSent(*t.document);
  paragraph.InsertText(u"!", 0);
  ApplyTextChange(*t.document, {u"ann", 1, 0, 24}, u"six", u"six seven");
  EXPECT_EQ(WideToUtf8(paragraph.GetChangedSpan().now), "!one t");
}

TEST(PeerEdits, OnlyAWholeListRebuildsTheChain) {
  const MarkedTranscript t = FromMarkup("one\ntwo\nthr|ee");
  CEngDoc& document = *t.document;
  const std::vector<std::u16string> entries = [&] {
    std::vector<std::u16string> list;
    const std::u16string all = BuildParagraphHashList(document);
    for (std::size_t at = 0; at < all.size(); at += 11) list.push_back(all.substr(at, 11));
    return list;
  }();
  for (const std::u16string& list :
       {std::u16string(), entries[1], entries[0] + u"2.00", entries[0] + entries[0],
        entries[0] + u"-4.00000000/", entries[0] + u"2000000000.00000000/", entries[0] + u"2/"}) {
    EXPECT_FALSE(ReconcileParagraphList(document, list)) << WideToUtf8(list);
  }
  EXPECT_EQ(ToMarkup(t), "one\ntwo\nthr|ee");

  EXPECT_THAT(*ReconcileParagraphList(document, entries[0] + u"7.00000000/" + entries[1]),
              testing::ElementsAre(7));
  EXPECT_EQ(ToMarkup(t), "|one\n\ntwo");

  t.at->SetCharIndex(3);
  ApplyAssign(document, 1, u"f2", {}, u"o");
  EXPECT_EQ(ToMarkup(t), "o|\n\ntwo");
}

}  // namespace
}  // namespace quorvex
