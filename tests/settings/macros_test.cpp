#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/text/code_page.h"
#include "settings/keys/auto_replacements.h"
#include "settings/keys/key_assignment.h"
#include "settings/keys/macro_list.h"
#include "settings/keys/macro_names.h"
#include "settings/keys/played_keys.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/settings.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;
using ::testing::Field;
using ::testing::IsEmpty;
using Kind = PlayedKey::Kind;

std::vector<CMacro> Macros(std::initializer_list<const char*> lines) {
  std::vector<CMacro> macros;
  for (const char* line : lines) macros.push_back(CMacro::FromText(line));
  return macros;
}

TEST(AutoReplacements, TakeTheFirstLineThatFits) {
  const StringList lines = {"=never",
                            "no sign",
                            "*ing=in'",
                            "teh=the",
                            "pre*=post",
                            "*both*=x",
                            "sig=Sincerely {M:Closing}"};
  const struct {
    const char16_t* word;
    std::optional<AutoReplacement> result;
  } cases[] = {
      {u"testing", {{u"testin'", ""}}},
      {u"\u0142ing", {{u"\u0142in'", ""}}},  // a letter that the code page lacks
      {u"pressing", {{u"pressin'", ""}}},
      {u"preview", {{u"postview", ""}}},
      {u"teh", {{u"the", ""}}},
      {u"*bothx", {{u"xx", ""}}},
      {u"sig", {{u"Sincerely ", "{M:Closing}"}}},
      {u"ing", {}},
      {u"Teh", {}},
      {u"", {}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(FindAutoReplacement(lines, c.word), c.result) << WideToUtf8(c.word);
  }
}

TEST(MacroNames, AreFoundInTextsListsAndGroups) {
  EXPECT_THAT(SplitInlineMacros("A {M:One}, B {M:{G:Two}} end"),
              ElementsAre(InlineMacro{"A ", "One"}, InlineMacro{", B ", "{G:Two}"}));
  EXPECT_THAT(SplitInlineMacros("x{M:open"), ElementsAre(InlineMacro{"x", ""}));

  const auto macros =
      Macros({"Depo/10000/0/", "Depo|A/10001/0/", "Depot/10002/0/", "{Speakers:Witness}/10003/0/",
              "{Speakers:The Court}/10004/0/", "{Speakers}/10005/0/", "{SpeakersAway:X}/10006/0/"});
  EXPECT_EQ(FindMacroByName(macros, "Depo")->command, 10001);
  EXPECT_EQ(FindMacroByName(macros, "Dep"), nullptr);
  const MacroGroup group = GroupOf(macros[3], macros);
  using Member = MacroGroup::Member;
  EXPECT_EQ(group.name, "Speakers");
  EXPECT_THAT(group.members,
              ElementsAre(Member{"", 10005}, Member{"The Court", 10004}, Member{"Witness", 10003}));
}

TEST(MacroKeys, AskForEachVariableOnceAndPlayNothingAfterCancel) {
  ScriptedPrompts user;
  user.Enter(0, {"a", "b", "c", std::nullopt});
  const CMacro macro = CMacro::FromText("M|First|Second/10000/0/084184D184D284D184D3");
  const auto character = [](char16_t code) { return PlayedKey{Kind::kCharacter, code}; };
  EXPECT_THAT(KeysOfMacro(macro, {}),
              ElementsAre(PlayedKey{Kind::kKey, 'A', Accelerator::kCtrl}, character('a'),
                          character('b'), character('a'), character('c')));
  const auto prompt = [](const char* text) {
    return Field(&ScriptedPrompts::Question::extra, text);
  };
  EXPECT_THAT(user.questions(), ElementsAre(prompt("First"), prompt("Second"), prompt("Second")));
  EXPECT_THAT(KeysOfMacro(macro, {}), IsEmpty());
}

TEST(MacroList, GivesAFreedCommandAnewWithoutItsKeys) {
  KeyboardSettings keyboard;
  keyboard.macros = Macros({"a/10000/0/", "b/10001/0/", "c/10003/0/"});
  keyboard.standard_keys = {{1, 'A', 10000}, {1, 'B', 10001}};
  keyboard.letter_keys = {{1, 'B', 10001}};
  ASSERT_TRUE(AddWithNewCommand(keyboard.macros, {}));
  EXPECT_EQ(keyboard.macros.back().command, 10002);
  DeleteMacros(keyboard, {1, 2});
  ASSERT_TRUE(AddWithNewCommand(keyboard.macros, {}));
  EXPECT_EQ(keyboard.macros.back().command, 10001);
  EXPECT_THAT(keyboard.standard_keys, ElementsAre(Accelerator{1, 'A', 10000}));
  EXPECT_THAT(keyboard.letter_keys, IsEmpty());
}

TEST(MacroList, IsMergedWithItsKeys) {
  KeyboardSettings mine;
  mine.macros = Macros({"a/10000/0/0041", "b/10001/0/0042"});
  mine.standard_keys = {{9, 'A', 10000}, {9, 'B', 10001}, {1, 0x72, cmd::kPrint}};
  KeyboardSettings theirs;
  theirs.macros = Macros({"b/10000/0/0043", "c/10001/0/0044"});
  // F3 is a default key that I have given another command. Mine must win.
  theirs.standard_keys = {{9, 'C', 10000}, {9, 'B', 10001}, {1, 0x72, cmd::kOpenText}};
  MergeKeyboard(theirs, mine);
  EXPECT_EQ(mine.macros, Macros({"a/10000/0/0041", "b/10001/0/0043", "c/10002/0/0044"}));
  const std::vector<Accelerator> keys = {
      {9, 'A', 10000}, {1, 0x72, cmd::kPrint}, {9, 'C', 10001}, {9, 'B', 10002}};
  EXPECT_EQ(mine.standard_keys, keys);
}

TEST(MacroList, TravelsInAFile) {
  TempFolder folder;
  ScriptedPrompts user;
  ASSERT_TRUE(ExportMacros(Macros({"a/10007/1/0041", "b/10008/2/80A2", "c/10009/3/"}),
                           folder / "mine.mac"));
  auto macros = Macros({"a/10000/9/0042", "b/10001/9/0042"});
  user.Answer(str::kOverwriteFile, {Answer::kYes, Answer::kNo});
  ASSERT_TRUE(ImportMacros(folder / "mine.mac", macros));
  const auto expected =
      Macros({"a/10000/9/0041", "b/10001/9/0042", "b/10002/2/80A2", "c/10003/3/"});
  EXPECT_EQ(macros, expected);

  ASSERT_TRUE(ReplaceFile(folder / "letter.mac", "Dear Sir,\n\n\x01/\x02//\n"));
  EXPECT_FALSE(ImportMacros(folder / "letter.mac", macros));
  EXPECT_FALSE(ImportMacros(folder / "missing.mac", macros));
  EXPECT_EQ(macros, expected);
}

TEST(Shortcuts, AreTakenFromAnotherCommandOnlyAfterAYes) {
  CUserSet user;
  ScriptedPrompts prompts;
  std::vector<Accelerator>& keys = user.Keys(KeyTable::kStandard);
  const Accelerator print{1, 'P', cmd::kPrint};
  keys = {print, {1, 'M', 10000}};
  ModifyShortcut(user, KeyTable::kStandard, 0, print);
  EXPECT_THAT(prompts.Asked(), IsEmpty());

  prompts.Answer(str::kKeystrokeInUse, {Answer::kNo, Answer::kYes});
  ReplaceShortcutOfCommand(user, KeyTable::kStandard, {1, 'P', 10000});
  EXPECT_THAT(keys, ElementsAre(print, Accelerator{1, 'M', 10000}));
  ReplaceShortcutOfCommand(user, KeyTable::kStandard, {1, 'P', 10000});
  EXPECT_THAT(keys, ElementsAre(Accelerator{1, 'P', 10000}));
}

}  // namespace
}  // namespace quorvex
