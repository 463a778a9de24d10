#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/language/language_rules.h"
#include "dictionary/dix_doc.h"
#include "document/job/job_dictionaries.h"
#include "settings/rules/one_stroke_rule.h"
#include "translation/briefs/auto_briefs.h"
#include "translation/road.h"
#include "translation/session/session_aids.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr std::string_view kDictionary = R"(
    -T = the
    -FPLT = {.}
    -RBGS = {,}
    * = {DELETE}
    KAT = cat
    PHOE/TOR = motor
    SRAOE/HEUBG = vehicle
    PRE/POPB/TKER/APBS/AES = preponderance
    PHRAEUPB/TEUF/TEUF = plaintiff
    PHR-F = plaintiff
    PHO = mo
    TK-D = {/?ABD}
    TPH-D = {/?ABN}
    A-D = {/?ABA}
)";
constexpr std::string_view kPhrase = "PHOE TOR SRAOE HEUBG KAT KAT";

struct Briefing : Road {
  Briefing() : Road(kDictionary) {
    SetSpellChecker([](std::string_view word) { return word == "motor" || word == "plaintiff"; });
    settings().auto_brief = true;
    user.List(SettingsList::kABCommon) = {"cat", "the"};
  }
  ~Briefing() { SetSpellChecker({}); }

  TranslationSettings& settings() { return user.settings.translation; }
  AutoBriefs& briefs() { return *GetAutoBriefs(document()); }
  std::string Say(std::string_view strokes) {
    Write(strokes);
    Wait(2s);
    return briefs().lists().Format(false).text;
  }
  std::string InJobDictionary(std::string_view steno) {
    DixEntry entry{.key = EncodeStenoText(kStandardLayout, steno)};
    if (CDixDoc* const job = OpenJobDictionary(document(), 0, 0)) job->Lookup(entry);
    return entry.text;
  }
};

TEST(AutoBrief, OffersAFreeOutlineTheSecondTimeAndTranslatesIt) {
  Briefing job;
  EXPECT_EQ(job.Say(kPhrase), "");
  EXPECT_EQ(job.Say("* * KAT KAT"), "") << "it was said only once";
  EXPECT_EQ(job.Say(kPhrase), "PHO* = motor vehicle") << "PHO is taken";
  EXPECT_EQ(job.Say(kPhrase), "PHO* = motor vehicle");
  job.Say("PHO* KAT");
  EXPECT_THAT(job.Text(), EndsWith("cat cat motor vehicle cat"));
  EXPECT_EQ(job.InJobDictionary("PHO*"), "motor vehicle");
}

TEST(AutoBrief, OutlivesTheSittingThatMadeIt) {
  for (const char* const strokes : {"PHO*", "PHO* KAT"}) {
    for (const bool crashes : {false, true}) {
      SCOPED_TRACE(std::string(strokes) + (crashes ? " crashes" : ""));
      Briefing job;
      job.Say(kPhrase);
      job.Say(kPhrase);
      job.Say(strokes);
      crashes ? job.Crash() : job.End();
      job.Write("PHO*");
      job.End();
      EXPECT_THAT(job.Text(), EndsWith("motor vehicle")) << job.Text();
    }
  }
  Briefing job;
  job.Say(kPhrase);
  job.Say(kPhrase);
  job.Crash();
  job.Write("PHO*");
  job.End();
  EXPECT_THAT(job.Text(), EndsWith("motor vehicle")) << "it was only offered when the program died";
}

TEST(AutoBrief, LeavesStrokesThatWriteSomethingByAnEnding) {
  Briefing job;
  SetSpellChecker([](std::string_view word) { return word == "wed"; });
  job.Define("WE = we\nWED/TKEUPBG = wedding\nEUPB/TKUS/TREU = industry");
  auto options = std::make_shared<DixOptions>();
  options->one_stroke_rules = ParseOneStrokeRules({"^d=-D"}, kStandardLayout);
  job.dictionary().SetOptions(options);
  job.settings().brief_min_keys = 3;
  job.Say("WED KAT");
  EXPECT_EQ(job.Text(), "Wed cat");
  job.Say("WED TKEUPBG EUPB TKUS TREU KAT");
  EXPECT_THAT(job.Say("WED TKEUPBG EUPB TKUS TREU KAT"), EndsWith("W*ED = wedding industry"));
}

TEST(AutoBrief, LeavesNumbersToWhoeverWritesThem) {
  Briefing job;
  job.settings().briefs_with_numbers = true;
  job.Say("KAT 1-6 PHOE TOR KAT");
  EXPECT_THAT(job.Say("KAT 1-6 PHOE TOR KAT"), HasSubstr(" = 16 motor"));
  job.Say("1-6 KAT");
  EXPECT_THAT(job.Text(), EndsWith("16 cat"));
}

TEST(AutoBrief, LeavesStrokesThatTheUserHasGivenAMeaning) {
  for (const auto stroke :
       {&TranslationSettings::spellmode_stroke, &TranslationSettings::stitchmode_stroke,
        &TranslationSettings::keymode_stroke, &TranslationSettings::correctionmode_stroke,
        &TranslationSettings::automark_stroke, &TranslationSettings::partition_stroke}) {
    Briefing job;
    job.settings().*stroke = EncodeStenoText(kStandardLayout, "PHO*");
    job.Say(kPhrase);
    EXPECT_THAT(job.Say(kPhrase), Not(HasSubstr("PHO* =")));
  }
}

TEST(AutoBrief, KeepsTheBriefsOfAJobThoughDictionariesAreShared) {
  Briefing job;
  job.settings().keep_briefs = job.settings().share_dictionaries = true;
  job.Say(std::string(kPhrase) + " " + std::string(kPhrase));
  job.End();
  const auto kept = job.user.ResolveFolder("JOB", job.document().GetPath().stem().string());
  const auto briefs = job.registry.dictionaries.Open(kept.string() + "_AB.dix");
  EXPECT_GT(briefs->GetIndex().GetCount(), 0);
}

TEST(AutoBrief, RecallsBriefsAndHelpsWithAHardWordAtOnce) {
  Briefing job;
  EXPECT_EQ(job.Say("PHRAEUPB TEUF TEUF KAT"), "{1}PHR-F = plaintiff");
  EXPECT_EQ(job.Say("PHR-F PRE POPB TKER APBS AES KAT"),
            "{1}PHR-F = plaintiff\r\nPR- = preponderance");
  DixEntry counted{.key = EncodeStenoText(kStandardLayout, "PHR-F")};
  job.session()->dictionaries().remind()->Lookup(counted);
  EXPECT_EQ(counted.use_count, 1);
}

TEST(AutoBrief, RecallsThoseOfTheDictionaryInUseFromTheMomentItIsSwitchedOn) {
  Briefing job;
  job.settings().auto_brief = false;
  job.Write("PHRAEUPB TEUF TEUF KAT");
  job.Wait(2s);
  job.settings().auto_brief = true;
  EXPECT_EQ(job.Say("PHRAEUPB TEUF TEUF KAT"), "{1}PHR-F = plaintiff");
  job.ExchangeDictionary("KAT = cat\nPHRAEUPB/TEUF/TEUF = plaintiff\nPHR-P = plaintiff");
  EXPECT_EQ(job.Say("PHRAEUPB TEUF TEUF KAT"), "{1}PHR-F = plaintiff\r\n{1}PHR-P = plaintiff");
}

TEST(AutoBrief, StrokesRejectReplaceAndAccept) {
  Briefing job;
  job.settings().briefs_need_consent = true;
  job.Say(kPhrase);
  job.Say(kPhrase);
  EXPECT_EQ(job.Say("TPH-D"), "PHO*T = motor vehicle");
  job.Say("PHO*T");
  EXPECT_THAT(job.Text(), testing::Not(EndsWith("vehicle"))) << "it has to be accepted first";
  EXPECT_EQ(job.Say("A-D"), "{2}PHO*T = motor vehicle");
  EXPECT_EQ(job.Say("TK-D PHO*T"), "{2}PHO*T = motor vehicle") << "an accepted one stays";
  EXPECT_THAT(job.Text(), EndsWith("motor vehicle"));
  EXPECT_EQ(job.briefs().TakePendingBrief("nobody"), "");
}

TEST(AutoBrief, FollowsTheTheory) {
  const struct {
    StringList theory;
    const char* text;
    const char* offer;
  } kCases[] = {
      {{"+-Z"}, "motor vehicle", "PHOZ"},
      {{"+ *"}, "motor vehicle", "PHO* PHO*"},
      {{"-PH", "=SKWR-Z"}, "motor vehicle", "SKWR-Z"},
      {{}, "state of play", "SOP"},
      {{}, "12 motor", "PHO*"},
      {{}, "motor--", "PHO*"},
      {{"-PH"}, "motor", ""},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.text);
    Briefing job;
    job.user.List(SettingsList::kABTheory) = c.theory;
    job.Begin();
    job.briefs().AcceptBriefSuggestion(c.text, AutoBriefs::Mode::kOffer);
    const auto& pending = job.briefs().lists()[BriefList::kPending];
    EXPECT_EQ(pending.empty() ? "" : DixEntryStenoText(pending.back()), c.offer);
  }
}

TEST(AutoBrief, AskingAgainGivesAnotherEvenWithoutSuggestions) {
  Briefing job;
  job.settings().suggest_briefs = false;
  job.settings().brief_requests = 2;
  job.Say(kPhrase);
  EXPECT_EQ(job.Say(kPhrase), "");
  for (const char* text : {"plaintiff", "motor vehicle", "motor vehicle"}) {
    EXPECT_TRUE(job.briefs().AcceptBriefSuggestion(text, AutoBriefs::Mode::kRequest));
  }
  EXPECT_EQ(job.Say(""), "{1}PHR-F = plaintiff\r\n{2}PHO*T = motor vehicle");
  job.briefs().AcceptBriefSuggestion("state", AutoBriefs::Mode::kRequest);
  job.briefs().AcceptBriefSuggestion("court", AutoBriefs::Mode::kRequest);
  EXPECT_THAT(job.Say(""), testing::Not(testing::HasSubstr("motor")));
}

TEST(BriefScan, GrowsPhrasesAndOnlyLooksUpBehindAComma) {
  Briefing job;
  job.settings().brief_max_words = 1 << 30;
  job.Say("PHOE TOR -RBGS PHOE TOR -T SRAOE HEUBG KAT");
  BriefScan scan(job.user);
  const CDocHandle& end = job.session()->stage().position();
  EXPECT_THAT(scan.CheckAutoBrief(end),
              ElementsAre(WrittenPhrase{"vehicle", 2, false}, WrittenPhrase{"the vehicle", 3, true},
                          WrittenPhrase{"motor the vehicle", 5, false},
                          WrittenPhrase{"Motor, motor the vehicle", 8, true}));
  EXPECT_THAT(scan.CheckAutoBrief(end), IsEmpty());
  for (const char* word : {"didn't", "3rd", "S-m-i-t-h", "cat", "motor cat"}) {
    EXPECT_FALSE(scan.IsBriefable(word)) << word;
  }
  EXPECT_TRUE(scan.IsBriefable("CAT"));
}

}  // namespace
}  // namespace quorvex
