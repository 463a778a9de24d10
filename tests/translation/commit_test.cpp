#include "translation/strokes/commit.h"

#include <gmock/gmock.h>

#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "document/job/job_dictionaries.h"
#include "translation/road.h"

namespace quorvex {

namespace {

std::string Keys(const char* steno) { return EncodeStenoText(kStandardLayout, steno); }

TEST(Commit, WritesStrokesThatNobodyKnows) {
  using Settings = TranslationSettings;
  const struct {
    const char* strokes;
    std::function<void(Settings&)> set;
    const char* text;
  } cases[] = {
      {"STPH", {}, "<untran:STPH->"},
      {"#SP", {}, "13"},
      {"#-FP", {}, "67"},
      {"#SP", [](Settings& s) { s.number_bar_untranslates = true; }, "<untran:13->"},
      {"WHA*", [](Settings& s) { s.automark_stroke = Keys("WHA*"); }, "<untran:(Mark)>"},
      // These strokes have a neighbouring key that was dragged along.
      {"KAEUT", {}, "<untran:cat>"},
      {"TAOEU", {}, "<untran:tee>"},
      {"*U", {}, "<untran:*U>"},
      {"KAEUT", [](Settings& s) { s.fix_misstrokes = false; }, "<untran:KAEUT>"},
      // These strokes lack a key that was missed.
      {"TKO", {}, "<untran:TKO>"},
      {"TKO", [](Settings& s) { s.drop_keys = Keys("-E"); }, "<untran:doe>"},
      // These strokes aren't guessed. They would write a number ("five"), a capital or the end of a
      // word, and nobody would notice that it was a guess.
      {"SAEU", {}, "<untran:SAEU>"},
      {"PAEU", {}, "<untran:PAEU>"},
      {"HAEU", {}, "<untran:HAEU>"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    Road road(
        "KAUT = cat\nTKOE = doe\nTAOE = \\tee\\tea\n* = {DELETE}\n-RBGS = {,}\n"
        "SAU = five\nPAU = {-|}\nHAU = {^}");
    if (c.set) c.set(road.user.settings.translation);
    road.Write("KAUT -RBGS " + std::string(c.strokes));
    road.End();
    EXPECT_THAT(road.MarkedParagraphs(), testing::ElementsAre("Cat, " + std::string(c.text)));
  }
}

TEST(Commit, TakesAMisstrokeForTheSameWordThroughoutAJob) {
  Road road("KAUT = cat\nKAET = Kate");
  road.Write("KAUT KAEUT KAET KAET KAET KAEUT");
  road.End();
  EXPECT_EQ(road.Text(), "Cat cat Kate Kate Kate cat");
}

TEST(Commit, GuessesAParagraphOrAMarkOnlyWhereItShows) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAUT TAEU KAUT", "Cat | Q Cat"},
      {"TAU TAEU KAUT", "Q TAEU cat"},
      {"TAEU KAUT", "TAEU cat"},
      {"KAUT TAU TAEU KAUT", "Cat | Q TAEU cat"},
      {"KAUT TAU TKAEU KAUT", "Cat | Q TKAEU cat"},
      {"KAUT PAEU KAUT", "Cat.  Cat"},
      {"KAUT PAU PAEU KAUT", "Cat.  PAEU cat"},
      {"TAU PAEU KAUT", "Q PAEU cat"},
      // The stroke may have been the last word of the sentence.
      {"KAUT TAEU TKAU", "Cat | Q | A Yes"},
      {"KAUT TAEU PAU TKAU", "Cat | Q | A Yes"},
      {"KAUT TAU TKAU", "Cat | A Yes"},
  };
  for (const auto& [strokes, text] : cases) {
    SCOPED_TRACE(strokes);
    Road road("KAUT = cat\nTAU = {Q}\nTKAU = {A}yes\nPAU = {.}");
    road.Write(strokes);
    road.End();
    EXPECT_EQ(road.Text(), text);
  }
}

TEST(Commit, CountsUntranslatedStrokesButNotMarks) {
  Road road;
  road.user.settings.translation.automark_stroke = Keys("WHA*");
  road.Write("STPH WHA* STPH *");
  road.End();
  EXPECT_EQ(road.document().GetInfoInt(DocInfoKey::kUntranslated), 1);
}

TEST(Commit, ReplacesAbbreviations) {
  Road road(R"(
      PWT = btw
      KAT = cat
      TKOG = dog
      "btw" = by the way
      "cat dog" = pets
      * = {DELETE}
  )");
  const auto write = [&](const char* strokes) {
    road.Write(strokes);
    road.session()->FlushPending();
    return road.Text();
  };
  EXPECT_EQ(write("KAT PWT"), "Cat by the way");
  // Only the next stroke shows whether a word has ended.
  EXPECT_EQ(write("KAT TKOG"), "Cat by the way cat dog");
  EXPECT_EQ(write("KAT"), "Cat by the way pets cat");
  EXPECT_EQ(write("*"), "Cat by the way cat dog");
}

TEST(Commit, WritesAnAbbreviationOutOnce) {
  // "KAP" writes no text, so the text of the stroke before it is looked at again. The abbreviation
  // must not be expanded a second time.
  for (const char* const meaning : {"district court", "the{~}court", "Court"}) {
    SCOPED_TRACE(meaning);
    Road road("KAT = cat\nKORT = court\nKAP = {/?CPF}\n\"court\" = " + std::string(meaning));
    road.Write("KAT KORT KAP KAT");
    road.End();
    std::string text = "Cat " + std::string(meaning) + " cat";
    ReplaceAll(text, "{~}", " ");
    EXPECT_EQ(road.Text(), text);
  }
}

TEST(Commit, KeepsConflictsForThoseWhoEdit) {
  Road road("TKAOER = \\deer\\dear\nTKOG = dog");
  road.user.settings.translation.make_edit_info = true;
  road.Write("TKAOER TKOG");
  road.End();
  const auto kept = road.registry.dictionaries.Open(road.folder / "job.dix");
  ASSERT_EQ(kept->GetIndex().GetCount(), 1);
  DixEntry entry;
  kept->GetIndex().GetEntryAt(0, entry);
  EXPECT_EQ(entry.text, "\\deer\\dear");
}

TEST(Commit, TakesEntriesFromElsewhere) {
  Road road("TKOG = dog");
  road.Write("TKOG");
  DixEntry entry;
  entry.text = "forced{.}";
  road.session()->FlushPending();
  road.session()->CommitEntry(entry);
  road.session()->DefineSessionEntry({.keys = Keys("KAT"), .text = "sent cat"});
  road.Write("KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Dog forced.  Sent cat");
}

}  // namespace

}  // namespace quorvex
