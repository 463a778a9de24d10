#include "translation/ardelis/ardelis.h"

#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/time/clock.h"
#include "dictionary/dix_doc.h"
#include "spelling/speller.h"
#include "translation/road.h"
#include "translation/session/begun_before.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

constexpr std::string_view kDictionary = R"(
    KAT = cat
    TKOG = dog
    TES/TEU/PHOEPB = testimony
    TES = test
    TWEPBT = twenty
    * = {DELETE}
    HRAOE = {S:MR. LEE}
)";

TEST(Ardelis, MendsMisstrokesAndMarksThemButGuessesNoCommandOrSpeaker) {
  struct {
    const char* strokes;
    const char* text;
  } cases[] = {{"TKOG KATS TKOG", "Dog <untran:cat> dog"},
               {"TKOG TES TEUF PHOEPB KAT", "Dog <untran:testimony> cat"},
               {"TKOG TWEPBTS", "Dog 20"},
               {"TKOG KATS * KAT", "Dog cat"},
               {"TKOG KAT *E", "Dog cat <untran:*E>"},
               {"TKOG HRAOEF", "Dog <untran:HRAOEF>"},
               {"TES KAT TKOG", "Test cat dog"}};
  for (const auto& c : cases) {
    for (const bool live : {true, false}) {
      SCOPED_TRACE(c.strokes);
      Road road(kDictionary);
      road.user.settings.translation.use_ardelis = true;
      road.user.settings.translation.fix_misstrokes = false;
      road.user.settings.translation.steno_phonetic = false;
      live ? road.Write(c.strokes) : road.TranslateNotes(c.strokes);
      if (live) road.End();
      EXPECT_THAT(road.MarkedParagraphs(), ElementsAre(c.text));
    }
  }
}

TEST(Ardelis, GivesTheSameTextLiveAndFromNotes) {
  constexpr const char* kHasty[] = {"KAT",    "KATS",    "KA",     "TKOG", "TKOGS", "TES",
                                    "TEUF",   "TEU",     "TES",    "TEU",  "PHOEP", "PHOEPB",
                                    "TWEPBT", "TWEPBTS", "HRAOEF", "TKAT", "PHOEPB"};
  for (unsigned run = 0; run < 10; ++run) {
    std::mt19937 random(run);
    std::string strokes;
    for (int i = 0; i < 40; ++i) strokes += std::string(kHasty[random() % std::size(kHasty)]) + ' ';
    SCOPED_TRACE(strokes);
    std::string texts[2];
    for (const bool live : {true, false}) {
      Road road(kDictionary);  // a new one, since guesses depend on how often words were used
      road.user.settings.translation.use_ardelis = true;
      live ? road.Write(strokes) : road.TranslateNotes(strokes);
      if (live) road.End();
      texts[live] = road.Text();
      road.KeepParagraphs();
      EXPECT_EQ(CountWordsWithoutNotes(road.document(), road.notes_path(), &road.dictionary(), {},
                                       road.earlier_paragraphs),
                0)
          << "nobody has typed any";
    }
    EXPECT_EQ(texts[0], texts[1]);
  }
}

/// A random stroke that sounds like a word. If `is_hasty` is true, it also has a key that may be
/// one too many.
std::string RandomStroke(std::mt19937& random, bool is_hasty) {
  const auto pick = [&](const auto& list) { return std::string(list[random() % std::size(list)]); };
  constexpr const char* kStarts[] = {"S", "T", "K", "P", "W", "H", "TK", "PW", "HR", "TP", "PH"};
  constexpr const char* kEnds[] = {"AT", "EG", "EUD", "OL", "UPB", "AEUR", "AS", "OPB", "EUT"};
  StenoKeys keys = KeysAt(EncodeStenoText(kStandardLayout, pick(kStarts) + pick(kEnds)), 0);
  if (is_hasty) keys.Set(2 + static_cast<int>(random() % 20));
  return KeyBytes(keys);
}

TEST(Ardelis, SampleBeginsWithWhatASessionWrites) {
  Road road;
  std::mt19937 random(1);
  for (int i = 0; i < 400; ++i) {
    DixEntry entry{.text = "entry " + std::to_string(i)};
    for (auto n = random() % 3 + 1; n > 0; --n) entry.key += RandomStroke(random, false);
    entry.use_count = random() % 200;
    entry.created = GetUnixTime() - 30 * 24 * 3600;
    road.dictionary().StoreEntry(entry);
  }
  ConfigureSpeller({});
  for (int run = 0; run < 200; ++run) {
    DixEntry strokes;
    for (auto n = random() % 3 + 1; n > 0; --n) strokes.key += RandomStroke(random, random() % 2);
    const std::vector<int> scores(StrokeCount(strokes.key),
                                  run % 2 ? UntranAnalyzer::kUntranslatedScore : 5);
    const auto replace = [&](bool lists) {
      UntranAnalyzer analyzer = MakeUntranAnalyzer(road.user, &road.dictionary());
      analyzer.listing_mode = lists;
      analyzer.SetEntry(strokes);
      bool waits = false;
      const int replaced = analyzer.BuildUntranSuggestions(1, waits, scores);
      return std::pair(replaced, analyzer.GetCandidate(0).text);
    };
    const auto [replaced, written] = replace(false);
    EXPECT_THAT(replace(true), testing::Pair(replaced, StartsWith(written)));
  }
  CloseSpeller();
}

TEST(Ardelis, ReportsWhatItWouldDo) {
  Road road(kDictionary);
  const auto report = [&](std::string_view steno) {
    return ReportArdelisTest({.key = EncodeStenoText(kStandardLayout, steno)}, road.user,
                             &road.dictionary());
  };
  EXPECT_THAT(report(""), ElementsAre("Keep original translation"));
  EXPECT_THAT(report("KATS"), ElementsAre("[UNTRAN]", "0% certainty", "possible replacements:",
                                          StartsWith("cat [KAT] (Mis, ")));
  road.user.settings.translation.ardelis_only_untranslates = true;
  EXPECT_THAT(report("KAT TKOG KAT"),
              ElementsAre("[cat]", "[dog]", "[cat]", "Keep original translation"));
}

}  // namespace
}  // namespace quorvex
