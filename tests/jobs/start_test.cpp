#include <gmock/gmock.h>

#include "job_desk.h"
#include "jobs/start/translation_choice.h"
#include "support/fake_clock.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

using TranslationStart = JobDesk;

TEST_F(TranslationStart, NamesJobsAfterTheClock) {
  FakeClock clock;
  settings.settings.translation.realtime_name = "RT-fixed";
  settings.settings.general.main_dictionary = "Mary";
  settings.settings.edit.use_master_job = false;
  settings.settings.edit.dictionaries = {
      {"", true}, {"Medical", true}, {"", true}, {"Names", false}, {}};
  const TranslationChoice choice = OneButtonChoice(settings);
  EXPECT_EQ(choice.text, settings.ResolveFolder("JOB", "RT-fixed.qvx"));
  EXPECT_EQ(choice.notes, settings.ResolveFolder("NOT", "RT-fixed.not"));
  EXPECT_THAT(choice.dictionaries,
              ElementsAre(JobDictionaryRef{1, "RT-fixed"}, JobDictionaryRef{1, "Medical"},
                          JobDictionaryRef{1, ""}, JobDictionaryRef{0, "Names"}));
  EXPECT_EQ(DescribeDictionaries(settings, choice),
            "Main: Mary\nJob: RT-fixed\n1: Medical (not here)\n2: \n3: <Names>");
}

TEST(TranslationChoice, KeepsTheDictionariesOfATranscriptThatGoesOn) {
  using List = std::vector<JobDictionaryRef>;
  // This job shares the dictionary of a series. It has one more, one switched off, and one in place
  // of "Names". "Trial" is new in the user's list.
  const List own = {{1, "Series"}, {1, "Expert"}, {0, "Medical"}, {1, "Patents"}, {0, "Names"}};
  List all = own;
  all.push_back({1, "Trial"});
  const List user = {{1, "Job"}, {1, "Medical"}, {1, "Names"}, {1, ""}, {1, "Trial"}};
  EXPECT_EQ(MergeJobDictionaries(user, own), all);
  EXPECT_EQ(MergeJobDictionaries(user, {}), user);
  EXPECT_EQ(MergeJobDictionaries({{1, "Job"}}, {{1, ""}, {1, "Expert"}, {1, ""}, {1, "AutoBrief"}}),
            List({{1, "Job"}, {1, "Expert"}}));
}

}  // namespace
}  // namespace quorvex
