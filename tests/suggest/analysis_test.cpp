#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/time/clock.h"
#include "dictionary/dix_doc.h"
#include "settings/user_set.h"
#include "spelling/speller.h"
#include "suggest/analysis/certainty.h"
#include "suggest/analysis/untran_analyzer.h"
#include "suggest/more_entries.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

std::string Keys(std::string_view steno) { return EncodeStenoText(kStandardLayout, steno); }

TEST(Scores, DistanceChargesMissingAndFarKeysMost) {
  struct {
    const char* meant;
    const char* written;
    bool shorter;
    int distance;
  } cases[] = {{"KAT", "KAT", false, 0},     {"KAT", "KATS", false, 1500},
               {"KATS", "KAT", false, 2250}, {"KAT", "SKAT", false, 1500},
               {"KAT", "KAT/KAT", true, 0},  {"KAT", "KAT/KAT", false, 25800}};
  for (const auto& c : cases) {
    EXPECT_EQ(UntranAnalyzer::StrokeDistance(Keys(c.meant), Keys(c.written), c.shorter), c.distance)
        << c.meant << " " << c.written;
  }
  EXPECT_EQ(UntranAnalyzer::PhoneticCodeDistance("kat", "cat", 3, false), 2);
  EXPECT_EQ(UntranAnalyzer::PhoneticCodeDistance("kat", "Kat", 3, false), 0);
  EXPECT_EQ(UntranAnalyzer::PhoneticCodeDistance("kat", "kats", 4, false), 1);
}

TEST(Scores, CertaintyGrowsWithUseAndYouth) {
  constexpr std::int64_t kNow = 1'700'000'000;
  constexpr std::int64_t kYear = 31'536'000;
  EXPECT_EQ(CertaintyScore(0, kNow, kNow - kYear), 8);
  EXPECT_EQ(CertaintyScore(100, kNow, kNow - kYear), 65);
  EXPECT_EQ(CertaintyScore(0, kNow, kNow - 86'400), 236);
  EXPECT_EQ(CertaintyScore(0, kNow, kNow + 10), 233);
}

class Analysis : public testing::Test {
 protected:
  Analysis() {
    EXPECT_TRUE(ConfigureSpeller({}));
    EXPECT_TRUE(dictionary.OnOpenDocument(folder / "main.dix"));
  }

  void Define(std::string_view steno, std::string text, std::int64_t created = 0) {
    dictionary.StoreEntry({.key = Keys(steno), .text = std::move(text), .created = created});
  }

  std::vector<std::string> Guess(std::string_view steno, int kinds, int min_strokes = 0) {
    UntranAnalyzer analyzer(user, GetSpeller(), &dictionary);
    analyzer.SetEntry({.key = Keys(steno)});
    analyzer.Analyze(kinds, min_strokes);
    std::vector<std::string> texts;
    analyzer.ChooseBest(12, texts);
    return texts;
  }

  std::vector<std::string> Derive(std::string_view steno, std::string text, MoreEntries wanted) {
    std::vector<std::string> lines;
    for (const DixEntry& entry : BuildSuggestions({Keys(steno), std::move(text)}, wanted, user)) {
      lines.push_back(DixEntryStenoText(entry) + '=' + entry.text);
    }
    return lines;
  }

  TempFolder folder;
  CUserSet user;
  UserSetReplacement use_user{user};
  CDixDoc dictionary;
};

TEST_F(Analysis, FindsTheNearestEntriesFirstAlsoAmongHundredsThatBeginAlike) {
  Define("KAT", "cat");
  Define("KATSD", "\\cast\\caste");
  Define("SKATS", "{=KAT}");
  Define("TKOG", "dog");
  for (int i = 1; i < 200; ++i) {
    dictionary.StoreEntry({Keys("KAT") + std::string{'\1', char(i), char(i), 0, 0, 0}, "other"});
  }
  EXPECT_THAT(Guess("KATS", UntranAnalyzer::kMisstrokes), ElementsAre("cat", "cast"));
}

TEST_F(Analysis, TakesStackedStrokesApart) {
  for (const int seconds : {0, 10, 9500}) {
    const std::int64_t created = GetUnixTime() + seconds;
    Define("PHAEUBG", "make", created);
    Define("-Z", "{^ing}", created);
    Define("-T", "the", created);
    EXPECT_THAT(Guess("PHAEUBGT", UntranAnalyzer::kSplitStrokes), ElementsAre("make the"));
    EXPECT_THAT(Guess("PHAEUBGZ/KAT", UntranAnalyzer::kSplitStrokes, 1), ElementsAre("making"));
  }
}

TEST_F(Analysis, OffersWordsByTheirSound) {
  EXPECT_THAT(Guess("PHAG/TPHET", UntranAnalyzer::kPhonetics), Contains("magnet"));
  EXPECT_THAT(Guess("TPAPB/TAS/TEUBG/KAT", UntranAnalyzer::kPhonetics, 1), Contains("fantastic"));
  EXPECT_THAT(Guess("-FT", UntranAnalyzer::kPhonetics), ElementsAre());
}

TEST_F(Analysis, ReplacesUntranslatesByALongWordThatSoundsSo) {
  UntranAnalyzer analyzer(user, GetSpeller(), &dictionary);
  analyzer.SetEntry({.key = Keys("TPAPB/TAS/TEUBG/KAT")});
  bool waits = false;
  EXPECT_EQ(analyzer.BuildUntranSuggestions(2, waits, std::array{200, -1, -1, 200}), 3);
  EXPECT_EQ(analyzer.GetCandidate(0).text, "fantastic");
}

TEST_F(Analysis, LeavesListedStrokesAndWhatFollowsThem) {
  user.SetListText(SettingsList::kTranArdelis, "TKOG\r\n&*");
  for (const char* const steno : {"KAT/TKOG/KAT", "KAT/KA*T"}) {
    DixEntry entry{.key = Keys(steno)};
    RemoveListedStrokes(entry, user);
    EXPECT_EQ(DixEntryStenoText(entry), "KAT");
  }
}

TEST_F(Analysis, DerivesFormsOutlinesAndMisstrokesOfANewEntry) {
  EXPECT_THAT(Derive("PHAEUL", "mail", {}),
              ElementsAre("PHAEULD=mailed", "PHAEULG=mailing", "PHAEULS=mails", "PHAEULZ=mails",
                          "PHAEL=mail", "PHAELD=mailed", "PHAELG=mailing", "PHAELS=mails",
                          "PHAELZ=mails"));
  EXPECT_THAT(Derive("PHAEUL", "Mail", {.normalize = false}), ElementsAre());
  user.settings.translation.drag_keys = Keys("-S");
  const auto slips = Derive("KAT/PAT/HAT", "x y", {.misstrokes = true});
  EXPECT_EQ(slips.size(), 6u);
  EXPECT_THAT(slips, Not(Contains("KATS PATS HATS=x y")));
}

TEST_F(Analysis, ALongOutlineGivesALimitedList) {
  std::string steno;
  for (int i = 0; i < 30; ++i) steno += "PHAEUL/";
  EXPECT_EQ(Derive(steno, "x y", {}).size(), MoreEntries::kMost);
}

}  // namespace
}  // namespace quorvex
