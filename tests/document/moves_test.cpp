#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "document/editing/letter_case.h"
#include "document/markup.h"
#include "document/model/translation_moves.h"
#include "document/model/word_moves.h"

namespace quorvex {
namespace {

struct Move {
  const char* before;
  const char* after;
};

template <typename Function>
void Check(std::initializer_list<Move> moves, Function move) {
  for (const Move& c : moves) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    move(*t.at);
    EXPECT_EQ(ToMarkup(t), c.after);
  }
}

TEST(MoveChars, PassesCodesAndStopsAtParagraphEnds) {
  Check({{"a|[un]b", "a[un]|b"},
         {"a|b\nc", "ab|\nc"},
         {"ab|\n<1>c", "ab\n|<1>c"},
         {"^ab", "|ab"},
         {"ab|", "ab|"}},
        [](CDocHandle& at) { at.MoveChars(1); });
  Check({{"a[un]|b", "|a[un]b"}, {"ab\n<1>|c", "ab|\n<1>c"}, {"ab\n^c", "ab|\nc"}, {"|ab", "|ab"}},
        [](CDocHandle& at) { at.MoveChars(-1); });
}

TEST(MoveWord, TakesConflictsStenoAndFieldsAsOneWord) {
  Check({{"|good  day", "good  |day"},
         {"good, |day\nsir", "good, day|\nsir"},
         {"good day|\n<1>sir", "good day\n<1>|sir"},
         {"<1>[con]|there/their[txt]<1> now", "<1>[con]there/their[txt]<1> |now"},
         {"[un]|ST/KP-[txt] x", "[un]ST/KP-[txt] |x"},
         {"a [un]S|T/KP[txt] x", "a [un]ST/KP[txt] |x"},
         {"|J.D. told", "J.D. |told"},
         {"|end.  So", "end.  |So"},
         {"[field]|{the name}[txt] x", "[field]{the name}[txt] |x"}},
        [](CDocHandle& at) { MoveWord(at, true); });
  Check({{"good  day|", "good  |day"},
         {"good  |day", "|good  day"},
         {"good da|y", "good |day"},
         {"good.\n\"|sir", "|good.\n\"sir"},
         {"so Ph.D. |at", "so |Ph.D. at"},
         {"so J.D.|  At", "so |J.D.  At"},
         {"a <1>[con]there/their[txt]<1> |now", "a <1>[con]|there/their[txt]<1> now"},
         {"a [un]ST/KP[txt] |x", "a [un]|ST/KP[txt] x"},
         {"a [field]{the name}[txt] |x", "a [field]|{the name}[txt] x"}},
        [](CDocHandle& at) { MoveWord(at, false); });
}

TEST(Words, AreReadAtAndBeforeThePosition) {
  const MarkedTranscript t = FromMarkup("Mr. O'Brien[un], |don't");
  EXPECT_EQ(GetWordAt(*t.at), u"don't");
  EXPECT_EQ(GetWordBefore(*t.at), u"O'Brien");
}

TEST(MoveToTranslationEdge, FindsWhereOneEntryBeginsAndEnds) {
  Check({{"<1>good <2>morn|ing", "<1>good |<2>morning"},
         {"<1>good |<2>morning", "|<1>good <2>morning"},
         // If a translation has also begun the paragraph, the paragraph's start belongs to it.
         {"<1>no\n(1)Wh|at<1>ever", "<1>no\n^(1)What<1>ever"},
         {"<1>no\n<1>Wh|at", "<1>no\n|<1>What"},
         {"<1>no\n^(1)What", "|<1>no\n(1)What"},
         {"<1>ab[type]X[txt]c|d", "<1>ab[type]X[txt]|cd"}},
        [](CDocHandle& at) { MoveToTranslationEdge(at, false); });
  Check({{"<1>go|od <2>morning", "<1>good |<2>morning"},
         {"<1>go|od", "<1>good|"},
         {"<1>go|od\n<1>day", "<1>good\n|<1>day"},
         {"<1>go|od\n(1)day", "<1>good\n^(1)day"},
         // A period that the program has added doesn't belong to the translation.
         {"<1>go|od[auto].\n<1>day", "<1>good[auto]|.\n<1>day"},
         {"<1>go|od[type]X", "<1>good|[type]X"}},
        [](CDocHandle& at) { MoveToTranslationEdge(at, true); });
}

TEST(GetSteno, GivesTheStrokesBehindTheText) {
  const MarkedTranscript t = FromMarkup("<1>good <3>mor|ning<1>sir");
  const TextSteno steno = GetSteno(*t.at);
  ASSERT_EQ(StrokeCount(steno.keys), 3u);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(KeysAt(steno.keys, i), t.at->GetStrokeUnit(1 + i).keys);
  MoveToStroke(*t.at, 4);
  EXPECT_EQ(ToMarkup(t), "<1>good <3>morning|<1>sir");
}

TEST(LetterCase, KnowsSentencesAndNames) {
  SetSpellChecker([](std::string_view word) { return word == "the"; });
  Check({{"Yes.  <1>|we did", "Yes.  <1>|We did"},
         {"\"Yes.\"  |we", "\"Yes.\"  |We"},
         {"Yes -  |we", "Yes -  |we"},
         {"Yes, |we", "Yes, |we"}},
        [](CDocHandle& at) { CapitalizeSentenceStart(at); });
  Check({{"|The end", "|the end"},
         {"|I see", "|I see"},
         {"|Jones", "|Jones"},
         {"|FBI man", "|FBI man"}},
        [](CDocHandle& at) { LowercaseWordStart(at); });
  Check({{"|'tis", "|'Tis"}, {"|a", "|A"}, {"a|", "a|"}},
        [](CDocHandle& at) { CapitalizeChar(at); });
}

TEST(LetterCase, StartsParagraphsWithACapitalByTheirFormat) {
  const MarkedTranscript t = FromMarkup("|we did");
  CapitalizeSentenceStart(*t.at);
  EXPECT_EQ(ToMarkup(t), "|we did");  // a fixed format keeps a paragraph as it was typed
  t.at->GetParagraph().SetFormat(kAnswerFormat);
  CapitalizeSentenceStart(*t.at);
  EXPECT_EQ(ToMarkup(t), "|We did");
}

}  // namespace
}  // namespace quorvex
