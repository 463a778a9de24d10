#include <gmock/gmock.h>

#include "editor/fields/form_filler.h"
#include "editor/keyboard.h"
#include "editor/numbers/moments.h"
#include "string_ids/editor.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

/// Replaces each "_" in the text by the next blank.
void AddBlanks(Keyboard& keyboard, const std::vector<std::u16string>& definitions) {
  for (const std::u16string& definition : definitions) {
    keyboard.Mark("_").Press("<Del>");
    PutBlank(keyboard.edit, {}, BlankDefinition::FromText(definition));
  }
  keyboard.Press("<Top>");
}

std::string TextOf(Keyboard& keyboard) {
  std::string text = keyboard.Shown();
  std::erase(text, '|');
  return text;
}

TEST(Blank, IsReadBackAsItWasDefined) {
  const BlankDefinition fixed{.adjustable = false, .size = 20, .label = u"Name"};
  EXPECT_EQ(fixed.ToText(), u"{\"Name" + std::u16string(13, kLockSpace) + u"}");
  EXPECT_EQ(BlankDefinition::FromText(fixed.ToText()), fixed);

  BlankDefinition full{.capitalizes = true,
                       .prompts = true,
                       .list_file = u"my_list",
                       .variable = u"WIT",
                       .label = u"Name, Last",
                       .formula = u"2*(A+1)"};
  full.size = static_cast<int>(full.ToText().size());
  EXPECT_EQ(BlankDefinition::FromText(full.ToText()), full);
}

TEST(Blank, VariablesCountOn) {
  const struct {
    const char16_t *name, *value, *next;
  } cases[] = {{u"EXNUM", u"9", u"10"},    {u"EXNUM", u"0", u"0"},  {u"EXALPHA", u"AA", u"BB"},
               {u"EXALPHA", u"Z", u"AA"},  {u"EXAUTO", u"3", u"4"}, {u"EXAUTO", u"c", u"d"},
               {u"CITY", u"Reno", u"Reno"}};
  for (const auto& c : cases) EXPECT_EQ(CountOn(c.name, c.value), c.next);
}

TEST(Form, IsFilledFromTheUserVariablesListsAndFormulas) {
  Desk desk;
  Keyboard keyboard("|I, _, owe _.\nBy _, _.\nAlso _\n_ of _ _");
  AddBlanks(keyboard, {u"{^C|WIT}", u"{R|SUM$RATE*3}", u"{^<lawyers}", u"{^}", u"{^D}", u"{^|WIT}",
                       u"{^L}", u"{^}"});
  keyboard.document().SetUserData(u"RATE", u"4");
  FormFiller filler(keyboard.edit, [](const BlankDefinition&) {
    return ListAnswer{ListAnswer::kChosen, u"al@Al_+Co+Counsel+[555]"};
  });
  ASSERT_TRUE(filler.Next());
  ASSERT_TRUE(filler.Store(u"Jo~Ann Lee"));
  ASSERT_TRUE(filler.definition().deletes_empty_line);
  ASSERT_TRUE(filler.Store(u""));
  EXPECT_FALSE(filler.Store(u"Reno")) << "it was the last";
  EXPECT_EQ(TextOf(keyboard),
            "I, JO~ANN LEE, owe ~~~~~~~~~~~~12.\nBy Al+Co, Counsel.\nJo~Ann Lee of Reno {^}");

  FormFiller again(keyboard.Press("<Top>").edit, {});
  ASSERT_TRUE(again.Next() && again.Next());
  EXPECT_EQ(again.GetOffer(), u"12");
  ASSERT_TRUE(again.Store(u"7") && again.Back() && again.Back());
  EXPECT_EQ(again.GetOffer(), u"JO~ANN LEE");
  EXPECT_FALSE(again.Back());
  EXPECT_THAT(TextOf(keyboard), testing::HasSubstr("owe ~~~~~~~~~~~~~7."));
}

TEST(Form, HasTheDayOfItsNotesAlsoWhenTheseAreKeptApart) {
  Desk desk;
  const TempFolder home;
  desk.user.SetNamedFolder("NOT", home / "notes");
  Keyboard keyboard("|a");
  keyboard.document().SetPath(home / "jobs/day.qvx");
  const auto last_week = std::filesystem::file_time_type::clock::now() - std::chrono::days(7);
  std::filesystem::last_write_time(home.Write("notes/day.not", ""), last_week);
  EXPECT_EQ(GetMomentOfNotes(keyboard.edit.cursor),
            std::chrono::system_clock::to_time_t(std::chrono::file_clock::to_sys(last_week)));
}

TEST(Form, EndsWithoutBlanksAndWithVariablesInACircle) {
  Desk desk;
  Keyboard keyboard("|A _ b");
  EXPECT_FALSE(FormFiller(keyboard.edit, {}).Next());
  EXPECT_THAT(desk.prompts.Asked(), testing::ElementsAre(str::kNoFormFields));
  AddBlanks(keyboard, {u"{^|X}"});
  keyboard.document().SetUserData(u"X", u"{^|X}");
  EXPECT_FALSE(FormFiller(keyboard.edit, {}).Next());
}

}  // namespace
}  // namespace quorvex
