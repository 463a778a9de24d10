#include "document/sharing/peer_edits.h"

#include <functional>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/editing/split_join.h"
#include "document/markup.h"
#include "document/session_stub.h"
#include "document/sharing/letters.h"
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
    CEngDoc document;
    CParagraph& paragraph = document.GetFirstParagraph();
    paragraph.SetText(c.own);
    TakeAllAsSent(document);
    const bool is_taken = ApplyTextChange(document, {u"ann", 1, 2, change.index}, change).is_done;
    EXPECT_EQ(is_taken, c.both != kNotTaken);
    EXPECT_EQ(paragraph.GetText(), c.both == kNotTaken ? c.own : c.both)
        << WideToUtf8(paragraph.GetText());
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
       "the [type]old [redact]cat ran[txt] off|"},
      {kOther, all, u"the cat ran" + typed + u" far" + plain + u" off",
       "the [redact]cat ran[type] far[txt] off|"},
      {kLive, u"cat ran", u"cat " + typed + u"dog " + plain + u"ran",
       "the [redact]cat dog ran[txt] off|"},
      {kLive, u"cat ran", typed + u"old " + plain + u"cat ran",
       "the [type]old [redact]cat ran[txt] off|"},
      {kLive, u"the ", u"the " + typed + u"old " + plain,
       "the [type]old [txt][redact]cat ran[txt] off|"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    const MarkedTranscript t = FromMarkup("the [redact]cat ran[txt] off|");
    TakeAllAsSent(*t.document);
    const std::u16string behind = all.substr(all.find(c.old_text) + c.old_text.size());
    ApplyTextChange(*t.document, {u"ann", 1, c.hash, 0},
                    {.index = static_cast<int>(all.find(c.old_text)),
                     .old_text = c.old_text,
                     .new_text = c.new_text,
                     .behind = behind});
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

/// A transcript that follows its letters while it is shared.
struct SharedText {
  explicit SharedText(std::string_view markup)
      : transcript(FromMarkup(markup)), document(*transcript.document), session(document) {
    document.Get<Letters>();
  }

  CParagraph& Paragraph(int id) { return *document.GetParagraphById(id); }

  /// What a guest does who redacts a word of a paragraph as it is now.
  TextChange Seal(int id, std::u16string_view word) {
    const std::u16string& text = Paragraph(id).GetText();
    const std::size_t start = text.find(word);
    TextChange change = DescribePlace(text, static_cast<int>(start), word.size(),
                                      document.Get<Letters>().Get(Paragraph(id)));
    change.new_text =
        EncodeCode(kTypeCode, kRedactedText) + change.old_text + EncodeCode(kTypeCode, kPlainText);
    return change;
  }
  bool Apply(int id, const TextChange& change) {
    TakeAllAsSent(document);
    return ApplyTextChange(document, {u"ann", id, 2, change.index}, change).is_done;
  }

  MarkedTranscript transcript;
  CEngDoc& document;
  SessionStub session;
};

TEST(PeerEdits, WhatAGuestHasSealedIsSealedHoweverTheHostHasChangedIt) {
  const struct {
    const char16_t* own;
    const char* after;
    bool is_taken = true;
  } cases[] = {
      {u"the cat very ran off", "|the [redact]cat[txt] very ran off"},
      {u"the very cat ran off", "|the very [redact]cat[txt] ran off"},
      {u"the cat ran far off", "|the [redact]cat[txt] ran far off"},
      {u"the Cat ran off", "|the [redact]Cat[txt] ran off"},
      {u"the big dog ran off", "|the [redact]big dog[txt] ran off"},
      {u"the big dog sat off", "|the [redact]big dog sat[txt] off"},
      {u"the ran off", "|the ran off", false},
      {u"the bigcat ran off", "|the big[redact]cat[txt] ran off"},  // still being typed
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.after);
    SharedText t("|the cat ran off");
    const TextChange seal = t.Seal(1, u"cat");
    t.Paragraph(1).SetText(c.own);
    EXPECT_EQ(t.Apply(1, seal), c.is_taken);
    EXPECT_EQ(ToMarkup(t.transcript), c.after);
  }
}

/// Both have begun a word with the same letter, and each has his own in front of the other's.
TEST(PeerEdits, WhatAGuestTypesStandsBehindHisOwnLetterAmongLikeOnes) {
  SharedText t("|so w w");
  TakeAllAsSent(t.document);
  const CParagraph& paragraph = t.Paragraph(1);
  LetterIds letters = t.document.Get<Letters>().Get(paragraph);
  std::swap(letters[3], letters[5]);
  TextChange change = DescribePlace(paragraph.GetText(), 4, 0, letters);
  change.new_text = u"e";
  change.new_letters = {99};
  ApplyTextChange(t.document, {u"ann", 1, paragraph.GetTextHash(), change.index}, change);
  EXPECT_EQ(ToMarkup(t.transcript), "|so w we");
}

/// He removes a paragraph that was empty in his copy.
TEST(PeerEdits, WhatIsSaidInAParagraphThatAGuestRemovesIsNeitherLostNorAnothers) {
  for (const bool names_speaker : {false, true}) {
    SharedText t("|so it is\nyes sir");
    CParagraph& said = t.Paragraph(2);
    said.SetFormat(t.Paragraph(1).GetFormat() + names_speaker);
    said.SetStrokes(1);
    TakeAllAsSent(t.document);
    EXPECT_TRUE(ApplyJoin(t.document, {u"ann", said.GetId(), 1}, {}).is_done);
    EXPECT_EQ(t.Paragraph(1).GetPlainText(), names_speaker ? u"so it is" : u"so it is yes sir");
    EXPECT_EQ(t.document.GetParagraphCount(), names_speaker ? 2 : 1);
  }
}

/// Like words that stand elsewhere are others.
TEST(PeerEdits, WhatAGuestSealsIsSealedWhereverItHasGone) {
  const struct {
    const char* what;
    std::function<void(SharedText&)> change;
    const char* after;
  } cases[] = {
      {"nothing", [](SharedText&) {}, "Go south\nNorth [redact]south[txt] large?|\nYes"},
      {"moved",
       [](SharedText& t) {
         Letters& letters = t.document.Get<Letters>();
         const LetterIds ids = letters.Get(t.Paragraph(2));
         t.Paragraph(2).EraseText(6, 6);
         t.Paragraph(3).InsertText(u" south", 3);
         letters.NameCopied(t.Paragraph(3), 4, {ids.begin() + 6, ids.begin() + 11});
       },
       "Go south\nNorth large?|\nYes [redact]south"},
      {"copied", [](SharedText& t) { t.Paragraph(3).InsertText(u" south", 3); },
       "Go south\nNorth [redact]south[txt] large?|\nYes south"},
      {"joined",
       [](SharedText& t) {
         CDocHandle at(t.document, t.Paragraph(2));
         JoinWithPreviousParagraph(at);
       },
       "Go southNorth [redact]south[txt] large?|\nYes"},
      {"torn",
       [](SharedText& t) {
         CDocHandle at(t.document, t.Paragraph(2), 8);
         SplitParagraph(at);
       },
       "Go south\nNorth [redact]so\n[redact]uth[txt] large?|\nYes"},
      {"replaced",
       [](SharedText& t) {
         t.Paragraph(2).InsertText(u"mouth", 11);
         t.Paragraph(2).EraseText(6, 5);
       },
       "Go south\nNorth [redact]mouth[txt] large?|\nYes"},
  };
  for (const auto& [what, change, after] : cases) {
    SCOPED_TRACE(what);
    SharedText t("Go south\nNorth south large?|\nYes");
    const TextChange seal = t.Seal(2, u"south");
    change(t);
    EXPECT_TRUE(t.Apply(2, seal));
    EXPECT_EQ(ToMarkup(t.transcript), after);
  }
}

/// A guest who doesn't know of a redaction may bring the words back.
TEST(PeerEdits, WhatWasSealedWhileSomebodyCutItIsSealedWhereHePastesIt) {
  for (const bool is_sealed_first : {true, false}) {
    SharedText t("Go\nNorth south gate|");
    const TextChange seal = t.Seal(2, u"south");
    const LetterIds south(seal.new_letters);
    if (is_sealed_first) t.Apply(2, seal);
    {
      const PeerChange peer(t.document);
      t.Paragraph(2).EraseText(static_cast<int>(t.Paragraph(2).GetText().find(u"south")), 5);
    }
    if (!is_sealed_first) t.Apply(2, seal);
    // Whoever types the same word again means another.
    for (const char16_t letter : std::u16string_view(u" south")) {
      t.Paragraph(1).InsertText({&letter, 1}, t.Paragraph(1).GetTextLength());
    }
    EXPECT_FALSE(t.document.Get<Letters>().HideSealed(t.Paragraph(1)));
    t.Paragraph(1).InsertText(u" south", t.Paragraph(1).GetTextLength());
    t.document.Get<Letters>().NameCopied(t.Paragraph(1), t.Paragraph(1).GetTextLength() - 5, south);
    EXPECT_TRUE(t.document.Get<Letters>().HideSealed(t.Paragraph(1)));
    EXPECT_THAT(ToMarkup(t.transcript), testing::StartsWith("Go south [redact]south\n"));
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

TEST(PeerEdits, ATextWithHalfTheHashOfTheHostsIsFetched) {
  const MarkedTranscript host = FromMarkup("one|");
  const std::u16string list = BuildParagraphHashList(*host.document);
  const std::u16string high_hashes = BuildHighHashes(*host.document);
  CEngDoc document;
  CParagraph& paragraph = document.GetFirstParagraph();
  for (int i = 0; BuildParagraphHashList(document) != list; ++i)
    paragraph.SetText(IntToWideText(i));
  EXPECT_THAT(*ReconcileParagraphList(document, list, high_hashes), testing::ElementsAre(1));
  document.SetParagraphs(host.document->GetParagraphs());
  EXPECT_THAT(*ReconcileParagraphList(document, list, high_hashes), testing::IsEmpty());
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
