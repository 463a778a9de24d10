#include "spelling/speller.h"

#include <cstdio>
#include <fstream>
#include <set>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/language/language_rules.h"
#include "core/language/words.h"
#include "core/text/code_page.h"
#include "spelling/aspell_library.h"
#include "spelling/master_words.h"
#include "string_ids/spelling.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

constexpr char kHeader[] = "personal_ws-1.1 en 3 \r\n";

class SpellerTest : public testing::Test {
 protected:
  SpellerTest() {
    speller_.SetConfig("lang", "en_US");
    EXPECT_TRUE(speller_.CreateSpeller());
  }

  TempFolder folder_;
  Speller speller_;
};

TEST(Speller, KnowsNothingWithoutADictionary) {
  TempFolder folder;
  Speller speller;
  EXPECT_FALSE(speller.Check("the"));
  EXPECT_TRUE(speller.Suggest("teh").empty());
  EXPECT_EQ(speller.GetPhonetic("the"), "");
  EXPECT_FALSE(speller.AddWord("personal", "zorg"));
  EXPECT_FALSE(speller.LoadWordList("personal", folder / "a.esp"));
  speller.SetConfig("lang", "xx");
  EXPECT_FALSE(speller.CreateSpeller());
  speller.SetConfig("lang", "en_US");
  EXPECT_TRUE(speller.CreateSpeller());
  EXPECT_FALSE(speller.CreateSpeller()) << "there is one already";
  EXPECT_TRUE(speller.Check("the"));
}

TEST_F(SpellerTest, ListsOutweighTheDictionary) {
  EXPECT_FALSE(speller_.AddWord("master", "zorg"));
  EXPECT_TRUE(speller_.RemoveWord("master", "deer"));
  EXPECT_FALSE(speller_.Check("deer"));
  EXPECT_THAT(speller_.Suggest("derr"), Not(Contains("deer")));
  EXPECT_TRUE(speller_.AddWord("ignore", "deer"));
  EXPECT_TRUE(speller_.Check("deer"));

  EXPECT_FALSE(speller_.Check("tesst"));
  const auto revision = speller_.revision();
  EXPECT_THAT(speller_.Suggest(), Contains("test")) << "of the word just checked";
  EXPECT_TRUE(speller_.AddWord("personal", "tesst"));
  EXPECT_TRUE(speller_.Check("tesst"));
  EXPECT_NE(speller_.revision(), revision);
}

TEST_F(SpellerTest, ListsAreKeptInTheirFiles) {
  const auto personal = folder_.Write("user.esp", "my header\nzorg\r\n\nblarg\n");
  ASSERT_TRUE(speller_.AddWord("personal", "early"));
  ASSERT_TRUE(speller_.LoadWordList("personal", personal));
  ASSERT_TRUE(speller_.LoadWordList("delete", folder_ / "user.esd"));
  EXPECT_EQ(folder_.Read("user.esd"), kHeader);
  EXPECT_TRUE(speller_.Check("zorg"));

  speller_.AddWord("personal", "Quorvo");
  speller_.AddWord("delete", "deer");
  // Somebody else changes the file of the list meanwhile.
  folder_.Write("user.esp", "my header\r\nzorg\r\nblarg\r\nother\r\n");
  EXPECT_TRUE(speller_.RemoveWord("personal", "zorg"));
  EXPECT_FALSE(speller_.Check("zorg"));
  EXPECT_EQ(folder_.Read("user.esp"), "my header\r\nblarg\r\nother\r\nearly\r\nQuorvo\r\n");
  EXPECT_EQ(folder_.Read("user.esd"), std::string(kHeader) + "deer\r\n");

  EXPECT_TRUE(speller_.UnloadWordList("personal"));
  EXPECT_FALSE(speller_.Check("Quorvo"));
  folder_.Write("empty.esp", "");
  EXPECT_FALSE(speller_.LoadWordList("personal", folder_ / "empty.esp"));
}

TEST_F(SpellerTest, NoWordIsLostWhenAListCannotBeSaved) {
  ASSERT_TRUE(speller_.LoadWordList("ignore", folder_ / "a.esp"));
  ASSERT_TRUE(speller_.LoadWordList("personal", folder_ / "b.esp"));
  speller_.AddWord("ignore", "zorg");
  speller_.AddWord("personal", "blarg");
  SetFileFault([](std::string_view, const std::filesystem::path& path) {
    return path.filename().string().find("a.esp") != std::string::npos;
  });
  EXPECT_FALSE(speller_.ReloadSession());
  EXPECT_FALSE(speller_.UnloadWordList("ignore"));
  SetFileFault({});
  EXPECT_EQ(folder_.Read("a.esp"), kHeader);
  EXPECT_EQ(folder_.Read("b.esp"), std::string(kHeader) + "blarg\r\n");
  EXPECT_TRUE(speller_.Check("zorg"));
  EXPECT_TRUE(speller_.SaveWordLists());
  EXPECT_EQ(folder_.Read("a.esp"), std::string(kHeader) + "zorg\r\n");
}

TEST_F(SpellerTest, FindsWordsBySound) {
  const std::string code = speller_.GetPhonetic("testimony");
  EXPECT_EQ(code, speller_.GetPhonetic("testamonie"));
  EXPECT_EQ(speller_.Suggest("=" + code), speller_.Suggest("=" + code + "," + code));
  EXPECT_THAT(speller_.Suggest("=" + code), Contains("testimony"));
  EXPECT_EQ(speller_.Suggest("=TST").back(), "...") << "testify begins so too";
  EXPECT_TRUE(speller_.Suggest("=QQQ").empty());
  speller_.AddWord("personal", "Testamonie");
  speller_.AddWord("delete", "testimony");
  EXPECT_THAT(speller_.Suggest("=" + code), Contains("Testamonie"));
  EXPECT_THAT(speller_.Suggest("=" + code), Not(Contains("testimony")));
}

/// Compares our codes with those of the library's own program, which cuts some of them short.
TEST_F(SpellerTest, SoundsAreThoseOfTheLibrary) {
  const std::string command =
      "aspell -d en_US dump master | aspell --lang=en --encoding=utf-8 soundslike > " +
      (folder_ / "codes").string();
  ASSERT_EQ(std::system(command.c_str()), 0);
  std::ifstream lines(folder_ / "codes");
  int count = 0;
  for (std::string line; std::getline(lines, line); ++count) {
    const auto tab = line.find('\t');
    const std::string code = speller_.GetPhonetic(Utf8ToNarrow(line.substr(0, tab)));
    ASSERT_TRUE(code.starts_with(line.substr(tab + 1))) << line << " " << code;
  }
  EXPECT_GT(count, 50'000);
}

/// Combined with every article and pronoun, Italian would have a hundred million word forms.
TEST(MasterWords, OfItalianAreTheCommonForms) {
  AspellLibrary library;
  library.SetConfig("lang", "it");
  ASSERT_TRUE(library.Open());
  const std::vector<std::string> all = ReadMasterWords(library.Names());
  EXPECT_LT(all.size(), 1'500'000);
  const std::set<std::string> words(all.begin(), all.end());
  for (const char* word : {"amico", "amici", "parlare", "parlavamo", "parler\xF2", "citt\xE0"}) {
    EXPECT_TRUE(words.contains(word)) << word;
  }
  EXPECT_FALSE(words.contains("dell'amico"));
}

TEST(SpellerSetup, ServesTheWordsOfTheProgram) {
  TempFolder folder;
  folder.Write("Spell/langmap.txt", "British.esp=en_GB\r\n");
  SpellerSetup setup;
  setup.dictionary_folder = folder / "Spell";
  setup.main_dictionary = "british.esp";
  setup.personal_words = folder / "smith.esp";
  setup.ignored_words = folder / "TempDic.esp";
  ASSERT_TRUE(ConfigureSpeller(setup));
  EXPECT_TRUE(SpellCheckWord("colour"));
  EXPECT_TRUE(SpellCheckWord("caf\xE9"));
  EXPECT_TRUE(AddWordToSpellDictionary("personal", "Zorg's"));
  EXPECT_TRUE(SpellCheckWord("Zorg"));

  ScriptedPrompts user;
  EXPECT_TRUE(AddWordToSpellDictionary("personal", "Zorg-Blarg&Co"));
  EXPECT_TRUE(SpellCheckWord("Blarg")) << "the library takes such words in pieces only";
  EXPECT_FALSE(AddWordToSpellDictionary("personal", "&"));
  ASSERT_EQ(user.questions().size(), 1);
  EXPECT_EQ(user.questions()[0].text, "Could not add \"&\" to personal spelling dictionary.");

  setup.main_dictionary = "English-Large.esp";
  ASSERT_TRUE(ConfigureSpeller(setup)) << "the new speller reads what the old one saved";
  EXPECT_TRUE(SpellCheckWord("Zorg"));
  EXPECT_FALSE(SpellCheckWord("colour"));
  EXPECT_EQ(folder.Read("smith.esp"), std::string(kHeader) + "Zorg\r\nBlarg\r\n");

  SetCodePage(CodePage::kWindows1251);
  EXPECT_TRUE(SpellCheckWord("the"));
  EXPECT_FALSE(SpellCheckWord("\xF2\xE5\xF1\xF2"));
  SetCodePage(CodePage::kWindows1252);
  CloseSpeller();
  EXPECT_FALSE(SpellCheckWord("the"));
}

TEST(SpellerSetup, OffersTheCopyOfAnEmptiedList) {
  TempFolder folder;
  ScriptedPrompts user;
  SpellerSetup setup;
  setup.backup_folder = folder.Write("Backup/other", "").parent_path();
  setup.personal_words = folder.Write("smith.esp", std::string(kHeader) + "Quorvo\r\n");
  ASSERT_TRUE(ConfigureSpeller(setup));
  ASSERT_TRUE(AddWordToSpellDictionary("personal", "Zorg"));
  CloseSpeller();
  const std::string both = folder.Read("smith.esp");
  for (const char* left : {"", kHeader}) {
    folder.Write("smith.esp", left);
    for (const int answer : {Answer::kNo, Answer::kYes}) {
      user.Forget();
      user.Answer(str::kRestoreWordList, answer);
      ASSERT_TRUE(ConfigureSpeller(setup));
      EXPECT_EQ(SpellCheckWord("Zorg"), answer == Answer::kYes);
      EXPECT_THAT(user.Asked(), ElementsAre(str::kRestoreWordList));
    }
    EXPECT_EQ(folder.Read("smith.esp"), both);
  }
  user.Forget();
  RemoveWordFromSpellDictionary("Zorg");
  RemoveWordFromSpellDictionary("Quorvo");
  ASSERT_TRUE(ConfigureSpeller(setup));
  EXPECT_THAT(user.Asked(), IsEmpty()) << "the user has emptied it";
  CloseSpeller();
}

TEST(SpellerSetup, NewWordsWaitForAListThatCanNotBeRead) {
  TempFolder folder;
  ScriptedPrompts user;
  SpellerSetup setup;
  setup.ignored_words = folder / "TempDic.esp";
  setup.personal_words = folder.Write("empty.esp", "");
  ASSERT_TRUE(ConfigureSpeller(setup));
  EXPECT_TRUE(AddWordToSpellDictionary("personal", "Zorg"));
  EXPECT_EQ(folder.Read("empty.esp"), std::string(kHeader) + "Zorg\r\n");
  EXPECT_TRUE(user.questions().empty());

  setup.personal_words = folder / "away" / "smith.esp";
  ASSERT_TRUE(ConfigureSpeller(setup));
  EXPECT_EQ(user.questions().size(), 1) << "the list could not be opened";
  EXPECT_FALSE(AddWordToSpellDictionary("personal", "Blarg"));
  EXPECT_TRUE(SpellCheckWord("Blarg"));
  folder.Write("away/smith.esp", std::string(kHeader) + "Quorvo\r\n");
  CloseSpeller();
  EXPECT_EQ(folder.Read("away/smith.esp"), std::string(kHeader) + "Quorvo\r\nBlarg\r\n");
}

}  // namespace
}  // namespace quorvex
