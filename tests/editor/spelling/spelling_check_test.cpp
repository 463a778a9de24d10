#include "editor/spelling/spelling_check.h"

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "editor/keyboard.h"
#include "editor/spelling/error_list.h"
#include "editor/spelling/job_words.h"
#include "settings/rules/spelling_exceptions.h"
#include "spelling/speller.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

constexpr int kQ = kQuestionFormat;
constexpr int kA = kAnswerFormat;

class Spelling : public testing::Test {
 protected:
  Spelling() {
    desk.user.SetNamedFolder("JOB", folder / "jobs");
    ConfigureSpeller({});
  }
  ~Spelling() override { CloseSpeller(); }

  static void Format(Keyboard& keyboard, std::vector<int> formats) {
    CDocHandle at(keyboard.document());
    for (const int format : formats) {
      ApplyFormat(at, format);
      at.StepParagraph(true);
    }
  }

  /// Runs the spelling check and returns each fault, as "2016 recieve". The first faults get these
  /// answers, the rest are ignored.
  static std::vector<std::string> Check(Keyboard& keyboard, std::vector<SpellChoice> answers = {}) {
    auto& check = keyboard.edit.Get<SpellingCheck>();
    std::vector<std::string> found;
    for (check.Begin(); !check.IsDone() && found.size() < 20;) {
      const std::optional<Fault> fault = check.CheckSpelling();
      if (!fault) continue;
      found.push_back(std::to_string(static_cast<int>(fault->kind)) + " " +
                      WideToUtf8(fault->text));
      if (found.size() > answers.size()) continue;
      CorrectFault(keyboard.edit, *fault, answers[found.size() - 1]);
      check.GoOnAtCursor();
    }
    return found;
  }

  static std::string Text(Keyboard& keyboard) {
    std::string text = keyboard.Shown();
    std::erase_if(text, [](char c) { return c == '|' || c == '^'; });
    return text;
  }

  TempFolder folder;
  Desk desk;
};

TEST_F(Spelling, FindsEachKindOfFault) {
  Keyboard keyboard(
      "|Did you <1>reci<1>eve that that, that one,, sir?\nWell\n\nYes.\nMy mother-in-law.");
  Format(keyboard, {kQ, kQ, kA, kQ, kA});
  EXPECT_THAT(Check(keyboard),
              ElementsAre("2016 recieve", "2018 that", "2017 ,, ", "2019 ", "2017 ", "2022 "));
}

TEST_F(Spelling, NamesOfTheJobAreKnownBeforeAnyCheck) {
  desk.user.SetNamedFolder("DIXJOB", folder.path());
  Keyboard keyboard("|Ms. Zorgly-Blart");
  JobWords words;
  EXPECT_THAT(words.Find(keyboard.edit), testing::IsEmpty());
  keyboard.document().EditHeader().dictionaries = {{.use = 1, .name = "smith"}};
  CDixDoc* const job = OpenJobDictionary(keyboard.document(), 0, kWithoutSearch);
  ASSERT_NE(job, nullptr);
  job->StoreEntry({.key = std::string(6, '\1'), .text = "Ms. Zorgly-Blart{,}"});
  EXPECT_THAT(words.Find(keyboard.edit), testing::UnorderedElementsAre(u"Ms", u"Zorgly", u"Blart"));
}

TEST_F(Spelling, CorrectsAndChecksWhatItPutIn) {
  using enum SpellAction;
  const struct {
    const char* before;
    std::vector<SpellChoice> answers;
    const char* after;
    std::size_t faults;
  } cases[] = {
      {"|I recieve it.", {{kChange, u"receve"}, {kChange, u"receive"}}, "I receive it.", 2},
      {"|I saw the the car.", {{kDelete}}, "I saw the car.", 1},
      {"|I saw,, it", {{kChange, u"-- "}, {kChange, u".  "}}, "I saw~-- it.", 2},
      {"|A teh b teh.\nSo teh.", {{kChangeAll, u"the"}}, "A the b the.\nSo the.", 1},
      {"|yes.  it is.\nno.", {}, "Yes.  It is.\nNo.", 0},
      {"|Yes.\n", {{kDelete}}, "Yes.", 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.before);
    Keyboard keyboard(c.before);
    Format(keyboard, std::string_view(c.before).find('\n') == std::string::npos
                         ? std::vector{kQ}
                         : std::vector{kQ, kA});
    EXPECT_EQ(Check(keyboard, c.answers).size(), c.faults);
    EXPECT_THAT(Text(keyboard), testing::StartsWith(c.after));
  }
}

TEST_F(Spelling, ChangedParagraphsCountAsWhatTheyHaveBecome) {
  Keyboard keyboard("|One?\nTwo.\nThree.");
  Format(keyboard, {kQ, kQ, kA});
  EXPECT_THAT(Check(keyboard, {{SpellAction::kParagraph, {}, ParagraphChoice::kAnswer},
                               {SpellAction::kDelete}}),
              ElementsAre("2019 ", "2020 "));
  EXPECT_EQ(Text(keyboard), "One?\nTwo.  Three.");
}

TEST_F(Spelling, HeedsWatchedWordsExceptionsAndOptions) {
  Keyboard keyboard("|Pubic zorg had had it!!! The pubic place.");
  Format(keyboard, {kQ});
  keyboard.document().SetUserData(u"WATCH", u"trail, pubic");
  AddSpellingException(desk.user, "had");
  desk.user.settings.edit.check_punctuation = false;
  EXPECT_THAT(Check(keyboard), ElementsAre("2016 Pubic", "2016 zorg", "2016 pubic"));
}

TEST_F(Spelling, ResumesTwoWordsBackWithoutSeeingAParagraphTwice) {
  Keyboard keyboard("|Is it so?\nZorg is.");
  Format(keyboard, {kQ, kA});
  auto& check = keyboard.edit.Get<SpellingCheck>();
  check.Begin();
  ASSERT_TRUE(check.CheckSpelling());
  check.Halt();
  check.Resume();
  EXPECT_EQ(check.CheckSpelling().value().text, u"Zorg");
}

TEST_F(Spelling, ARightWordShowsItsAlternativesTheSecondTime) {
  Keyboard keyboard("A ho|use.");
  auto& check = keyboard.edit.Get<SpellingCheck>();
  const auto first = check.CheckWord();
  EXPECT_EQ(first.text, u"house");
  EXPECT_FALSE(first.fault);
  EXPECT_TRUE(check.CheckWord().fault);
}

TEST_F(Spelling, RowsOfTheListKeepTheirPlaces) {
  Keyboard keyboard("|Zorg and and zorg ,(x) blarg.\nAnd zorg?");
  Format(keyboard, {kQ, kQ});
  const std::vector<ErrorRow> rows = ListErrors(keyboard.edit);
  CDocHandle top(keyboard.document());
  InsertText(top, "Now then, ");
  std::vector<std::string> seen;
  for (const ErrorRow& row : rows) {
    ShowFault(keyboard.edit, row.fault);
    seen.push_back(WideToUtf8(row.label + u"=" + GetBlockText(keyboard.edit.block)));
  }
  EXPECT_THAT(seen, ElementsAre("blarg=blarg", "Zorg=Zorg", "zorg[0002]=zorg", "zorg[0003]=zorg",
                                "zz \"and and\"=and and", "zz ' ,('= ,(", "zz {Q}{Q}="));

  CorrectFault(keyboard.edit, rows[0].fault, {SpellAction::kChange, u"blargs"});
  EXPECT_FALSE(rows[0].fault.IsStillThere());
  EXPECT_EQ(CorrectFault(keyboard.edit, rows[1].fault, {SpellAction::kGlobal}), cmd::kGlobal);
  keyboard.Mark("blargs");
  EXPECT_EQ(ListErrors(keyboard.edit).size(), 1);
}

}  // namespace
}  // namespace quorvex
