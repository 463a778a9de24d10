#include <gmock/gmock.h>

#include "spelling/alternatives.h"
#include "spelling/definitions/definition_reader.h"
#include "spelling/definitions/definition_text.h"
#include "spelling/speller.h"
#include "spelling/vocabulary/word_counts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;

std::string DefinitionsOf(const std::vector<std::string>& headwords) {
  const auto number = [](std::size_t value) { return static_cast<char>(value) + "\0\0\0"s; };
  std::string table = number(headwords.size());
  std::string records;
  for (const std::string& word : headwords) {
    table += number(4 * (headwords.size() + 1) + records.size());
    records += static_cast<char>(word.size()) + word + "text";
  }
  return table + records;
}

TEST(Definitions, FindTheWordOrItsNeighbour) {
  TempFolder folder;
  folder.Write("a.esd", DefinitionsOf({"bee", "March", "march", "Paris", "zoo"}));
  DefinitionReader reader;
  ASSERT_TRUE(reader.Open(folder / "a.esd"));
  EXPECT_FALSE(reader.Open(folder / "a.esd"));
  const std::pair<const char*, int> cases[] = {{"", 0},      {"ant", 0},   {"March", 1},
                                               {"march", 2}, {"paris", 3}, {"zulu", 4}};
  for (const auto& [word, record] : cases) EXPECT_EQ(reader.FindWord(word), record) << word;
  EXPECT_EQ(reader.ReadRecord(4), "\3zootext");
  EXPECT_EQ(reader.ReadRecord(5), "");
}

TEST(Definitions, OtherFilesAreRefused) {
  TempFolder folder;
  for (const std::string& content :
       {"personal_ws-1.1 en 3 \r\n"s, "\1\0\0\0\x7F\0\0\0x"s, "\1\0"s}) {
    folder.Write("a.esd", content);
    EXPECT_FALSE(DefinitionReader().Open(folder / "a.esd"));
  }
}

TEST(Definitions, CodesAndClassesBecomeText) {
  EXPECT_EQ(FormatDefinitionEntry("\2go@11@/to move,run, fly@-@D@Amove@/@"),
            "go\r\n  Definition 1:  to move, run, fly\r\n\r\n  Related definition: (move)@\r\n");
  EXPECT_EQ(DescribeWordClass(0x84, 12), ": 84\r\npreposition\r\n");
  EXPECT_EQ(DescribeWordClass(0x42, 16), ": 42\r\nnoun\r\nfeminine\r\n");
  std::string grammar = "\x80lest\x01\x02\x80les\x01\x01";
  EXPECT_TRUE(SetWordClass(grammar, "les", DigitsToClass(ClassToDigits(0x41))));
  EXPECT_EQ(grammar, "\x80lest\x01\x02\x80les\x01\x41");
}

TEST(Web, WordsCanNotAlterARequestNorAnswersBringCommands) {
  EXPECT_EQ(WebSearchAddress("a.test", u"x&y=#/\tmore"), "https://a.test/search?q=x%26y%3D%23%2F");
  EXPECT_THAT(
      ReadWebSuggestions("<suggestion data=\"caf&#233; noir\"/><suggestion data=\"{Q}a\"/>"),
      ElementsAre("caf\xE9", "Qa"));
}

TEST(WordCounts, ListWhatNoEntryCovers) {
  ConfigureSpeller({});
  WordCounts counts({"Said"});
  counts.Read("QUENTIN said Quentin's making it. Because zorg, zorg. A 3-way. ");
  for (int i = 0; i < 3; ++i) counts.Read("Motor Vehicle Accident. Bill  of  Sale. McNeil");
  counts.RemoveWords({"said"});
  for (const char* text : {"make", "Motor", "vehicle", "accident", "bill", "sale"}) {
    counts.RemoveCovered(text);
  }
  EXPECT_EQ(counts.MakeList(),
            "McNeil\r\nQuentin\r\nzorg\r\nbecause\r\n\r\n\r\nMotor Vehicle Accident\r\n");
  CloseSpeller();
}

TEST(SpellerSetup, KeepsTheOldSpellerWhenTheNewOneCanNotBeOpened) {
  TempFolder folder;
  folder.Write("LangMap.Txt", "British.esp=en_GB\n");
  folder.Write("British.esp", "system dictionary\n");
  folder.Write("Broken.esp", "nothing of the kind, and long enough to be read");
  ASSERT_TRUE(ConfigureSpeller({folder / "", "British.esp"}));
  EXPECT_FALSE(ConfigureSpeller({folder / "", "Broken.esp"}));
  EXPECT_TRUE(GetSpeller().Check("colour"));
  CloseSpeller();
}

}  // namespace
}  // namespace quorvex
