#include "layout/lines/spelling_marks.h"

#include <gmock/gmock.h>

#include "layout/lay_out_page.h"
#include "layout/scripted_transcript.h"
#include "spelling/speller.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

TEST(SpellingMarks, StandBelowWrongWordsUntilTheyAreAdded) {
  const TempFolder folder;
  SpellerSetup setup;
  setup.main_dictionary = "English-Large.esp";
  setup.personal_words = folder / "user.esp";
  setup.ignored_words = folder / "job.esp";
  ASSERT_TRUE(ConfigureSpeller(setup));

  const auto document = MakeTranscript(
      "T The zorgly car's well-zorgly wheel.\n"
      "T A zorgly line\twith a tab.");
  const std::vector<Page> pages =
      LayOutScreen(CDocHandle(*document), 9000, ScreenOptions(*document, {}), FixedPitchMeasurer());
  SpellingMarks marks;
  EXPECT_THAT(marks.Find(pages),
              testing::ElementsAre(PageRect{2160 + 4 * 144, 1300, 6 * 144, 20},
                                   PageRect{2160 + 22 * 144, 1300, 6 * 144, 20}));
  EXPECT_THAT(marks.Find(pages, {u"zorgly"}), testing::IsEmpty());
  ASSERT_TRUE(AddWordToSpellDictionary("personal", "zorgly"));
  EXPECT_THAT(marks.Find(pages), testing::IsEmpty());
  CloseSpeller();
}

}  // namespace
}  // namespace quorvex
