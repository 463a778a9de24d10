#include "document/search/search.h"

#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "document/markup.h"
#include "document/search/search_scan.h"
#include "document/search/search_template.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

TEST(Search, FindsTextInAParagraph) {
  const struct {
    std::u16string text;
    CFindObj search;
    int start;
    int found;
  } cases[] = {
      {u"cat c3t", {.find_text = u"c#t"}, 0, 4},
      {u"a?b", {.find_text = u"?"}, 0, 0},
      {u"ab?", {.find_text = u"_?"}, 0, 2},
      {u"a\x10"
       u"b",
       {.find_text = u"a b"},
       0,
       0},
      {u"cat", {.find_text = u"Cat"}, 0, -1},
      {u"caf\u00C9", {.find_text = u"F\u00E9", .case_sensitive = false}, 0, 2},
      {u"cat at", {.find_text = u"at", .word_start = true}, 0, 4},
      {u"attic at", {.find_text = u"at", .word_end = true}, 0, 6},
      {u"Mr. O’Neill", {.find_text = u"O'Neill"}, 0, 4},
      {u"won’t ‘won’", {.find_text = u"won", .word_start = true, .word_end = true}, 0, 7},
      {u"it's it", {.find_text = u"it", .word_start = true, .word_end = true}, 0, 5},
      {u"Lees, Lee’s", {.find_text = u"Lee", .word_start = true, .word_end = true}, 0, 6},
      {u"LEE'S", {.find_text = u"lee", .case_sensitive = false, .word_end = true}, 0, 0},
      {u"a\2\xBb", {.find_text = u"ab"}, 0, -1},
      {u"\1\x9"
       u"a\2\xB"
       u"b",
       {.find_text = u"ab", .printable_only = true},
       0,
       2},
      {u"abcabc", {.find_text = u"abc", .backward = true}, 6, 3},
      {u"abcabc", {.find_text = u"abc", .backward = true}, 5, 0},
      {u"xabc", {.find_text = u"abc", .backward = true, .printable_only = true}, 3, 1},
      {u"", {.find_text = u"a"}, 0, -1},
      {u"abc", {}, 2, 2},
      {u"abc", {.find_text = u"a", .format = 3}, 0, -1},
      {u"\1\x9"
       u"a cat",
       {.find_text = u"c.t", .regular_expression = true},
       0,
       4},
      {u"\u00E9t\u00E9", {.find_text = u"^\\w+$", .regular_expression = true}, 0, 0},
  };
  for (auto c : cases) {
    SCOPED_TRACE(WideToUtf8(c.text + u" " + c.search.find_text));
    const MarkedTranscript t = FromMarkup("|");
    t.document->GetFirstParagraph().SetText(c.text);
    EXPECT_EQ(FindInParagraph(t.document->GetFirstParagraph(), c.search, c.start), c.found);
  }
}

TEST(Search, FrenchNamesAreFoundBehindAnElidedWord) {
  const MarkedTranscript t = FromMarkup("|");
  t.document->GetFirstParagraph().SetText(u"Jusqu’Abélard d'Abélard");
  CFindObj name{.find_text = u"Abélard", .word_start = true, .word_end = true};
  EXPECT_EQ(FindInParagraph(t.document->GetFirstParagraph(), name, 0), -1);
  SetLanguageRules({.language = kFrench});
  EXPECT_EQ(FindInParagraph(t.document->GetFirstParagraph(), name, 0), 6);
  EXPECT_EQ(FindInParagraph(t.document->GetFirstParagraph(), name, 7), 16);
  SetLanguageRules({});
}

TEST(Search, ExpressionsFillTheReplacement) {
  const MarkedTranscript t = FromMarkup("|a cat");
  CFindObj search{
      .find_text = u"c(.)t", .regular_expression = true, .replace_template = u"\\1-\\1\\7"};
  ASSERT_TRUE(Find(*t.at, search));
  EXPECT_EQ(t.at->GetCharIndex(), 2);
  EXPECT_EQ(search.match_length, 3);
  EXPECT_EQ(search.expanded_replacement, u"a-a\\7");
}

TEST(Search, AWrongExpressionIsToldOnce) {
  ScriptedPrompts user;
  const MarkedTranscript t = FromMarkup("|one\ntwo\nthree\n" + std::string(60, 'a'));
  CFindObj search{.find_text = u"(", .regular_expression = true};
  EXPECT_FALSE(Find(*t.at, search));
  EXPECT_THAT(user.questions(), SizeIs(1));
  search.find_text = u"(a*)*(a*)*(a*)*b";  // such an expression would take ages
  EXPECT_FALSE(Find(*t.at, search));
  EXPECT_THAT(user.questions(), SizeIs(2));
}

TEST(Search, GoesThroughTheDocument) {
  MarkedTranscript t = FromMarkup("|one two\ntwo\nthree two");
  const auto place = [&] {
    return std::to_string(t.at->GetParagraphId()) + ":" + std::to_string(t.at->GetCharIndex());
  };
  CFindObj search{.find_text = u"two"};
  std::string places;
  for (; Find(*t.at, search); t.at->MoveChars(1)) places += place() + " ";
  EXPECT_EQ(places, "1:4 2:0 3:6 ");
  search.backward = true;
  places.clear();
  while (Find(*t.at, search)) places += place() + " ";
  EXPECT_EQ(places, "3:6 2:0 1:4 ");
}

TEST(Search, FindsParagraphsByFormatAndLabel) {
  const MarkedTranscript t = FromMarkup("|one\ntwo\nthree\n");
  TranscriptHeader& header = t.document->EditHeader();
  header.labels = {u"", u"MR. SMITH:"};
  header.speakers = {{.master = "Q", .current = "Mr. Smith", .group = 2}};
  t.document->GetParagraphById(3)->SetLabel(1);
  t.document->GetParagraphById(4)->SetFormat(1002);
  const struct {
    CFindObj search;
    int paragraph;  // 0 if nothing is found
  } cases[] = {
      {{.find_text = u"smith", .format = 5}, 3},
      {{.find_text = u"2", .format = 5}, 3},
      {{.find_text = u"0", .format = 5}, 0},
      {{.format = 2, .print_command = true}, 4},
      {{.format = 7}, 0},
  };
  for (auto c : cases) {
    SCOPED_TRACE(WideToUtf8(c.search.find_text));
    CDocHandle at(*t.document);
    EXPECT_EQ(Find(at, c.search), c.paragraph != 0);
    if (c.paragraph != 0) {
      EXPECT_EQ(at.GetParagraphId(), c.paragraph);
    }
  }
}

TEST(Search, FindsStrokes) {
  const MarkedTranscript t = FromMarkup("|<1>a <1>b <2>c <1>d");
  std::string strokes;
  for (int i = 0; i < 5; ++i) {
    ParagraphUnit unit = t.document->GetFirstParagraph().GetUnit(i);
    unit.keys = {};
    unit.keys.Set(2 + i % 4);
    t.document->GetFirstParagraph().SetUnit(i, unit);
  }
  AppendKeys(strokes, t.at->GetStrokeUnit(2).keys);
  AppendKeys(strokes, t.at->GetStrokeUnit(3).keys);
  CFindObj search{.strokes = strokes};
  ASSERT_TRUE(Find(*t.at, search));
  EXPECT_EQ(t.at->GetStrokeRange(), (StrokeRange{2, 2}));
  t.at->MoveToDocumentEnd();
  search.backward = true;
  ASSERT_TRUE(Find(*t.at, search));
  EXPECT_EQ(t.at->GetStrokeRange(), (StrokeRange{2, 2}));
  search.strokes += strokes;
  EXPECT_FALSE(Find(*t.at, search));
}

TEST(Scan, StopsAtWantedText) {
  const struct {
    const char* before;
    int flags;
    const char* after;
    int type;
  } cases[] = {
      {"|one [un]TWO[txt] [con]a b[txt]", kScanUntranslated, "one [un]|TWO[txt] [con]a b[txt]", 1},
      {"|one\n[un]TWO\n[con]a b", kScanConflicts, "one\n[un]TWO\n[con]|a b", 2},
      {"[un]ONE[txt] two| [un]THREE", kScanUntranslated | kScanBackward,
       "[un]|ONE[txt] two [un]THREE", 1},
      {"[un]O|NE", kScanUntranslated | kScanBackward, "[un]|ONE", 1},
      {"[un]|ONE", kScanUntranslated | kScanBackward, "[un]|ONE", -1},
      {"|a [redact]b", kScanUntranslated, "a [redact]|b", 9},
      {"|a [un]", kScanUntranslated, "a [un]|", -1},
      {"[field]|{a}{b}", kScanFields, "[field]|{a}{b}", 8},
      {"[field]{|a}{b}", kScanFields, "[field]{a}|{b}", 8},
      {"[field]{a}{b|}", kScanFields | kScanBackward, "[field]{a}|{b}", 8},
      {"x[field]{a}[txt] |y", kScanFields | kScanBackward, "x[field]|{a}[txt] y", 8},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    EXPECT_EQ(Scan(*t.at, c.flags), c.type);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(SpeakerWildcards, AreFilledFromTheNextParagraph) {
  const struct {
    const char* paragraph;
    std::u16string pattern;
    std::u16string result;
  } cases[] = {
      {"|Q. Where were you?", u"Q. *?", u"Q. Where were you?"},
      {"|Q. Where were you?", u"[Q. ]*?", u"Where were you?"},
      {"|<1>He <1>left. Then we went home.", u"<By: >*.", u"By: He left."},
      {"|He left.", u"[He ]*", u"left."},
      {"|He left.", u"no star", u"no star"},
      {"|He left.", u"*!", u"*!"},
      {"|50% #1", u"[50_% ]#*", u"#1"},
      {"|text", u"M:*:", u"John McDonald:"},
      {"|text", u"<C:*>", u"JOHN McDONALD"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(WideToUtf8(c.pattern));
    const MarkedTranscript t = FromMarkup(c.paragraph);
    TranscriptHeader& header = t.document->EditHeader();
    header.labels = {u"", u"JOHN McDONALD"};
    header.layout.speaker_pad = "{:  }";
    if (c.pattern.find(u":*") != std::u16string::npos) {
      t.document->GetFirstParagraph().SetLabel(1);
      t.document->GetFirstParagraph().SetFormat(kSpeakerFormat);
    }
    EXPECT_EQ(ExpandSpeakerWildcards(*t.at, c.pattern), c.result);
  }
}

}  // namespace
}  // namespace quorvex
