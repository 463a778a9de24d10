#include "document/sharing/peer_edits.h"

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/change_scope.h"
#include "document/markup.h"
#include "document/sharing/lost_redactions.h"
#include "document/sharing/paragraph_list.h"
#include "document/sharing/peer_cuts.h"
#include "document/sharing/peer_text.h"
#include "document/sharing/user_positions.h"

namespace quorvex {
namespace {

/// A change in a text that somebody else had as `before`.
TextChange ChangeOf(std::u16string before, std::u16string_view after) {
  CEngDoc document;
  CParagraph& paragraph = document.GetFirstParagraph();
  paragraph.SetText(before);
  paragraph.TakeSentSnapshot();
  paragraph.SetText(after);
  return DescribeChange(paragraph);
}

TEST(PeerEdits, WhatTwoHaveChangedInOnePlaceIsThereOnce) {
  constexpr const char16_t* kNotTaken = nullptr;
  const struct {
    const char16_t* before;
    const char16_t* theirs;
    const char16_t* own;
    const char16_t* both;
  } cases[] = {
      // The same
      {u"Yes", u"Yes sir", u"Yes sir", u"Yes sir"},
      {u"Yes", u"Oh, yes", u"Oh, yes", u"Oh, yes"},
      {u"I saw it", u"I saw it", u"I saw it.", u"I saw it."},
      {u"I saw it", u"I saw it.", u"I saw it.", u"I saw it."},
      {u"I saw the cat", u"I saw the dog", u"I saw the dog, sir", u"I saw the dog, sir"},
      {u"I saw the cat", u"I saw", u"He saw", u"He saw"},
      {u"", u"Yes", u"Yes", u"Yes"},
      {u"No", u"No, no", u"No, no", u"No, no"},
      {u"No", u"No, no", u"No, no, no", u"No, no, no"},
      // Elsewhere
      {u"No, no", u"No, no, no", u"Oh, no, no", u"Oh, no, no, no"},
      {u"Yes. No. No.", u"Yes. No. No. No.", u"Oh, yes. No. No.", u"Oh, yes. No. No. No."},
      {u"I saw the cat", u"I saw the red cat", u"You saw the cat", u"You saw the red cat"},
      {u"I saw the cat", u"I saw the cats", u"I saw the big cat", u"I saw the big cats"},
      {u"cat", u"cats", u"cat ran", u"cats ran"},
      {u"a cat ran", u"a cat", u"a cat ran off", u"a cat off"},
      {u"I saw the cat", u"I saw the red cat", u"I saw the dog", u"I saw the red dog"},
      {u"I saw the cat", u"\x01I saw the cat", u"I saw the cat, sir", u"\x01I saw the cat, sir"},
      // Different words in one place
      {u"Yes", u"Yes sir", u"Yes I did", u"Yes sir I did"},
      {u"Yes", u"Yes sir", u"Yes.", u"Yes sir."},
      {u"yes", u"Oh, yes", u"Well, yes", u"Oh, Well, yes"},
      {u"yes", u"Oyes", u"Well, yes", u"Well, Oyes"},
      {u"", u"Car", u"Dog", u"Car Dog"},
      // Two forms of one thing
      {u"Yes", u"Yes sir", u"Yes sirs", kNotTaken},
      {u"Yes", u"Yes, I did it", u"Yes. I did it", kNotTaken},
      {u"Yes", u"Yes?", u"Yes.", kNotTaken},
      {u"yes", u"Yes sir", u"yes sir", kNotTaken},
      {u"I saw the cat", u"I saw the dog", u"I saw the cow", kNotTaken},
      {u"I saw the cat", u"I saw the cats", u"I saw the", kNotTaken},
      {u"He is guilty", u"He is not guilty", u"He is not guilty, sir", u"He is not guilty, sir"},
      {u"He is guilty", u"He is not guilty", u"He is not gilt", kNotTaken},
      {u"Cat", u"A cat", u"Who", kNotTaken},
  };
  for (const auto& c : cases) {
    const TextChange change = ChangeOf(c.before, c.theirs);
    SCOPED_TRACE(WideToUtf8(std::u16string(c.theirs) + u" / " + c.own));
    std::optional<TextReplacement> merged = MergeTextChange(c.own, change);
    if (c.before == std::u16string_view(c.theirs)) merged = TextReplacement{};
    ASSERT_EQ(merged.has_value(), c.both != kNotTaken);
    if (!merged) continue;
    std::u16string text = c.own;
    EXPECT_EQ(text.replace(merged->index, merged->erased, merged->text), c.both)
        << WideToUtf8(text);
  }
}

TEST(PeerEdits, TextIsFoundWhereTheCopiesDiffer) {
  constexpr std::uint32_t kOwn = 1, kOther = 2, kLive = 0;
  const struct {
    int paragraph;
    std::uint32_t hash;
    const char16_t* before;
    const char16_t* now;
    bool fits;
    const char* after;
  } cases[] = {
      {1, kOwn, u"cat or cat", u"cart or cat", true, "cart| or cat\nthe big dog\nthe end"},
      {1, kOther, u"cat or cat", u"cat or cut", false, "cat| or cut\nthe big dog\nthe end"},
      {1, kOther, u"cow or cat", u"ox or cat", false, "cat| or cat\nthe big dog\nthe end"},
      // At the peer's cursor
      {1, kOther, u"cat or cat the big dog", u"cat or cat the big hog", false,
       "cat| or cat\nthe big hog\nthe end"},
      {9, kOther, u"the big dog", u"the big ", false, "cat| or cat\nthe big \nthe end"},
      {9, kOther, u"dog", u"", false, "cat| or cat\nthe big dog\nthe end"},
      // Live text
      {1, kLive, u"the end", u"the end now", true, "cat| or cat\nthe big dog\nthe end now"},
      {3, kLive, u"an end", u"an end too", true, "cat| or cat\nthe big dog\nthe end too"},
      {3, kLive, u"gone", u"gone!", true, "cat| or cat\nthe big dog\nthe end!"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    const MarkedTranscript t = FromMarkup("cat| or cat\nthe big dog\nthe end");
    CEngDoc& document = *t.document;
    TakeAllAsSent(document);
    ApplyUserPosition(document, u"ann", 2, 999);
    const std::uint32_t hash = c.hash == kOwn ? document.GetFirstParagraph().GetTextHash() : c.hash;
    const TextChange change = ChangeOf(c.before, c.now);
    EXPECT_EQ(ApplyTextChange(document, {u"ann", c.paragraph, hash, change.index}, change).in_step,
              c.fits);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

// A passage is redacted while a guest edits it. The guest had it as plain text, so the codes in the
// guest's change would end the redaction in the middle of it.
TEST(PeerEdits, WhatAGuestWritesIntoAPassageThatWasSealedMeanwhileIsSealed) {
  constexpr std::uint32_t kOther = 2, kLive = 0;
  const std::u16string all = u"the cat ran off";
  const std::u16string typed = EncodeCode(kTypeCode, kTypedText);
  const std::u16string plain = EncodeCode(kTypeCode, kPlainText);
  const struct {
    std::uint32_t hash;
    std::u16string old_text;
    std::u16string new_text;
    const char* after;
  } cases[] = {
      {kOther, all, u"the cat " + typed + u"dog " + plain + u"ran off",
       "the [redact]cat dog ran[txt] off|"},
      {kOther, all, u"the " + typed + u"dog" + plain + u" ran off",
       "the [redact]dog ran[txt] off|"},
      {kOther, all, u"the " + typed + u"old " + plain + u"cat ran off",
       "the [type]old [txt][redact]cat ran[txt] off|"},
      {kOther, all, u"the cat ran" + typed + u" far" + plain + u" off",
       "the [redact]cat ran[type] far[txt][txt] off|"},
      {kLive, u"cat ran", u"cat " + typed + u"dog " + plain + u"ran",
       "the [redact]cat dog ran[txt] off|"},
      {kLive, u"cat ran", typed + u"old " + plain + u"cat ran",
       "the [redact][type]old [txt][redact]cat ran[txt] off|"},
      {kLive, u"the ", u"the " + typed + u"old " + plain,
       "the [type]old [txt][redact]cat ran[txt] off|"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    const MarkedTranscript t = FromMarkup("the [redact]cat ran[txt] off|");
    TakeAllAsSent(*t.document);
    const std::u16string behind = all.substr(all.find(c.old_text) + c.old_text.size());
    ApplyTextChange(*t.document, {u"ann", 1, c.hash, 0},
                    {.old_text = c.old_text, .new_text = c.new_text, .behind = behind});
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(PeerEdits, WhatAGuestHasSealedIsSealedHoweverTheHostHasChangedIt) {
  const std::u16string sealed = u"the " + EncodeCode(kTypeCode, kRedactedText) + u"cat " +
                                EncodeCode(kTypeCode, kPlainText) + u"ran off";
  const struct {
    const char* own;
    const char* after;
    bool is_taken = true;
  } cases[] = {
      {"the cat very ran off|", "the [redact]cat[txt] very ran off|"},
      {"the very cat ran off|", "the very [redact]cat[txt] ran off|"},
      {"the cat ran far off|", "the [redact]cat[txt] ran far off|"},
      {"the Cat ran off|", "the [redact]Cat[txt] ran off|"},
      {"the big dog ran away|", "the [redact]big dog[txt] ran away|"},
      {"the big dog sat off|", "the [redact]big dog sat[txt] off|"},
      {"the big cat, \nran off|", "the big [redact]cat[txt], \nran off|"},
      {"the dog, \nran off|", "the [redact]dog, \nran off|"},
      {"the ran off|", "the ran off|", false},
      {"the bi|cat ran off", "the bi[redact]|cat[txt] ran off"},  // "big" is being typed
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.own);
    const MarkedTranscript t = FromMarkup(c.own);
    t.document->SetCursor(&*t.at);
    TakeAllAsSent(*t.document);
    const TextChange change = ChangeOf(u"the cat ran off", sealed);
    EXPECT_EQ(ApplyTextChange(*t.document, {u"ann", 1, 2, change.index}, change).is_done,
              c.is_taken);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(PeerEdits, WhatAGuestHasSealedIsSealedWhereverTheHostHasPutIt) {
  constexpr int kGone = 9;
  const struct {
    const char16_t* before;  ///< of which "south" is sealed
    int paragraph;
    int next;
    const char* own;
    const char* after;
  } cases[] = {
      {u"North south large?", kGone, 2, "Go south. North south large?\nYes|",
       "Go south. North [redact]south[txt] large?\nYes|"},
      {u"North south large?", kGone, 2, "Go on. North mouth large?\nYes|",
       "Go on. North [redact]mouth[txt] large?\nYes|"},
      {u"North south large?", 1, 2, "North large? South\nYes|", "North large? [redact]South\nYes|"},
      {u"North south large?", 1, 2, "North large?\nYes south|", "North large?\nYes [redact]south|"},
      {u"South", 1, kGone, "Yes, I did.\nNo|", "Yes, I did.\nNo|"},
      {u"South", 1, 2, "Mouth\nNo|", "[redact]Mouth\nNo|"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.own);
    const MarkedTranscript t = FromMarkup(c.own);
    TakeAllAsSent(*t.document);
    std::u16string sealed = c.before;
    const std::size_t start = ToLowerW(sealed).find(u"south");
    sealed.insert(start + 5, EncodeCode(kTypeCode, kPlainText));
    sealed.insert(start, EncodeCode(kTypeCode, kRedactedText));
    const TextChange change = ChangeOf(c.before, sealed);
    ApplyTextChange(*t.document, {u"ann", c.paragraph, 2, change.index, c.next}, change);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(PeerEdits, WhatIsTornApartWhileAGuestSealsItIsSealedInBothPlaces) {
  const MarkedTranscript t = FromMarkup("one new two five\nyes three\nfour no|");
  TakeAllAsSent(*t.document);
  const TextChange change = ChangeOf(
      u"one two three four five", u"one two " + EncodeCode(kTypeCode, kRedactedText) +
                                      u"three four" + EncodeCode(kTypeCode, kPlainText) + u" five");
  EXPECT_TRUE(ApplyTextChange(*t.document, {u"ann", 1, 2, change.index, 2}, change).is_done);
  EXPECT_EQ(ToMarkup(t), "one new two five\nyes [redact]three\n[redact]four[txt] no|");
}

TEST(PeerEdits, OfLikeWordsThoseAreSealedThatMayHaveMoved) {
  for (const bool is_known : {true, false}) {
    const MarkedTranscript t = FromMarkup("Go south\nNorth south large?|");
    CEngDoc& document = *t.document;
    const std::uint64_t last_alike = is_known ? document.revision() : 0;
    document.GetLastParagraph().SetText(u"North large? south");
    TakeAllAsSent(document);
    const TextChange change = ChangeOf(u"North south large?",
                                       u"North " + EncodeCode(kTypeCode, kRedactedText) + u"south" +
                                           EncodeCode(kTypeCode, kPlainText) + u" large?");
    EXPECT_EQ(
        ApplyTextChange(document, {u"ann", 2, 2, change.index, 0, last_alike}, change).like_places,
        is_known ? 0 : 2);
    EXPECT_EQ(document.GetFirstParagraph().GetRunAttributesAt(8).type == kRedactedText, !is_known);
  }
}

TEST(PeerEdits, WhatWasSealedWhileSomebodyCutItIsSealedWhereHePastesIt) {
  const MarkedTranscript t = FromMarkup("Go |\nNorth");
  LostRedactions& lost = t.document->Get<LostRedactions>();
  lost.OnChanged(EncodeCode(kTypeCode, kRedactedText) + u"South gate", u"Gate");
  CParagraph& paragraph = t.document->GetFirstParagraph();
  for (const char16_t letter : std::u16string_view(u"south")) {
    const std::u16string before = paragraph.GetText();
    paragraph.InsertText({&letter, 1}, paragraph.GetTextLength());
    EXPECT_FALSE(lost.HideIn(paragraph, before)) << "typed anew";
  }
  const std::u16string before = paragraph.GetText();
  paragraph.InsertText(u" and south", paragraph.GetTextLength());
  EXPECT_TRUE(lost.HideIn(paragraph, before));
  EXPECT_EQ(ToMarkup(t), "Go south and [redact]south|\nNorth");
}

/// Somebody moves a passage while a guest, who doesn't know it yet, seals words in it. The same
/// words that stand elsewhere are others, also when they have been moved.
TEST(PeerEdits, WhatAGuestHasSealedIsSealedInAMovedPassageAndNowhereElse) {
  const std::u16string sealed = EncodeCode(kTypeCode, kRedactedText) + u"Yes, sir" +
                                EncodeCode(kTypeCode, kPlainText) + u" I do";
  const struct {
    const char* own;
    const char* after;
  } cases[] = {
      {"Yes, sir I do now\nNorth|", "[redact]Yes, sir[txt] I do now\nNorth Yes, sir|"},
      {"Sure\nNorth|", "Sure\nNorth [redact]Yes, sir|"},
  };
  for (const auto& [own, after] : cases) {
    const MarkedTranscript t = FromMarkup(own);
    CEngDoc& document = *t.document;
    const std::uint64_t last_alike = document.revision();
    CParagraph& paragraph = document.GetLastParagraph();
    paragraph.InsertText(u" Yes, sir", paragraph.GetTextLength());
    EXPECT_FALSE(document.Get<LostRedactions>().HideIn(paragraph, u"North"));
    TakeAllAsSent(document);
    const TextChange change = ChangeOf(u"Yes, sir I do", sealed);
    ApplyTextChange(document, {u"ann", 1, 2, change.index, 2, last_alike}, change);
    EXPECT_EQ(ToMarkup(t), after);
  }
}

TEST(PeerEdits, ACutIsMadeOnceAndInItsOwnParagraph) {
  const std::u16string before = u"one two three";
  const struct {
    const char* own;
    int next;  ///< the paragraph behind it in the peer's copy
    const char* after;
  } cases[] = {
      {"|one 2 three\nthe end", 2, "|one \n2 three\nthe end"},
      {"|one new two three\nthe end", 2, "|one \nnew two three\nthe end"},
      {"|one \nTwo three\nthe end", 3, "|one \nTwo three\nthe end"},
      {"|one two \nthree\nthe end", 3, "|one \ntwo \nthree\nthe end"},
      {"|one \nthe end", 2, "|one \n\nthe end"},  // the rest was deleted
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.own);
    const MarkedTranscript t = FromMarkup(c.own);
    TakeAllAsSent(*t.document);
    const PeerPlace place{u"ann", 1, 2, 4, c.next};
    EXPECT_NE(ApplySplit(*t.document, place, 100, DescribePlace(before, 4, 10), true).new_paragraph,
              c.next);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(PeerEdits, WhoIsAboutToWriteStaysAtHisWord) {
  const struct {
    const char* before;
    const char16_t* now;
    const char* after;
  } cases[] = {
      {"a |cat ran", u"a Cat ran", "a |Cat ran"},
      {"a |cat ran", u"a dog ran", "a |dog ran"},
      // Changes on both sides in one step
      {"a |cat ran", u"\"A cat ran\"", "\"A |cat ran\""},
      {"a ca|t ran", u"\"A cat ran\"", "\"A ca|t ran\""},
      {"a ca|t ran", u"A CAT RAN", "A CA|T RAN"},
      {"a cat |ran off", u"the cat ran away", "the cat |ran away"},
      {"|Cats ran", u"Two cats ran", "Two |cats ran"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    const MarkedTranscript t = FromMarkup(c.before);
    TakeAllAsSent(*t.document);
    const CParagraph& paragraph = t.document->GetFirstParagraph();
    const TextChange change = ChangeOf(paragraph.GetText(), c.now);
    ApplyTextChange(*t.document, {u"ann", 1, paragraph.GetTextHash(), change.index}, change);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(PeerEdits, WhatReplacesAWordGoesToWhoHadIt) {
  for (const auto& [now, on_air] : {std::pair(u"The few day came", u"The day came"),
                                    std::pair(u"The BAD day went", u"The day went"),
                                    std::pair(u"THE BAD DAY CAME", u"THE DAY CAME")}) {
    CEngDoc document;
    CParagraph& paragraph = document.GetFirstParagraph();
    for (const auto& [text, mark] :
         {std::pair(u"The ", AirMark::kOnAir), std::pair(u"bad ", AirMark::kOffAir),
          std::pair(u"day came", AirMark::kOnAir)}) {
      const ChangeScope live(document, ChangeOrigin::kTranslator);
      document.SetAirMark(mark);
      paragraph.InsertText(text, paragraph.GetTextLength());
    }
    TakeAllAsSent(document);
    const TextChange change = ChangeOf(paragraph.GetText(), now);
    ApplyTextChange(document, {u"ann", 1, paragraph.GetTextHash(), change.index}, change);
    std::u16string shown;
    for (int i = 0; i < paragraph.GetTextLength(); ++i) {
      if (paragraph.air().At(i) == AirMark::kOnAir) shown += paragraph.GetText()[i];
    }
    EXPECT_EQ(paragraph.GetText(), now);
    EXPECT_EQ(WideToUtf8(shown), WideToUtf8(on_air));
  }
}

TEST(PeerEdits, AChangeThatWaitsIsStillSentAfterwards) {
  const MarkedTranscript t = FromMarkup("one two three four five six");
  CParagraph& paragraph = t.document->GetFirstParagraph();
  TakeAllAsSent(*t.document);
  paragraph.InsertText(u"!", 0);
  ApplyTextChange(*t.document, {u"ann", 1, 0, 24}, {.old_text = u"six", .new_text = u"six seven"});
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
