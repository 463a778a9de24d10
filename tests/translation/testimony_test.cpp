#include <map>
#include <set>
#include <unordered_map>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_options.h"
#include "translation/road.h"

namespace quorvex {
namespace {

std::string ReadLines(const std::filesystem::path& path) {
  std::string text;
  EXPECT_TRUE(ReadWholeFile(path, text));
  return text;
}

/// The dictionary of a new reporter, in the form that Road reads.
std::string StarterLines() {
  std::string lines;
  for (const std::string& line :
       SplitString(ReadLines(TEST_DATA "/../../resources/dictionary/starter.txt"), '\n')) {
    const auto tab = line.find('\t');
    if (line.starts_with('#') || tab == std::string::npos) continue;
    lines += line.substr(0, tab) + " = " + line.substr(tab + 1) + '\n';
  }
  return lines;
}

// A morning in court, written with the dictionary that every new user gets. The expected text was
// written by hand.
TEST(Testimony, ReadsAsTheClerkExpects) {
  const std::filesystem::path data = std::filesystem::path(TEST_DATA) / "testimony";
  Road road(StarterLines());
  road.Define(ReadLines(data / "names.txt"));
  const std::string strokes = ReadLines(data / "strokes.txt");
  const auto expected = SplitString(TrimBlanks(ReadLines(data / "expected.txt")), '\n');

  road.TranslateNotes(strokes);
  EXPECT_THAT(road.Paragraphs(), testing::ElementsAreArray(expected));

  road.StartAgain();
  road.Write(strokes);
  road.End();
  EXPECT_THAT(road.Paragraphs(), testing::ElementsAreArray(expected));
  std::string on_record = road.StrokesInTranscript();
  std::erase(on_record, '!');
  EXPECT_EQ(on_record, road.StrokesInNotes());
}

TEST(Testimony, StarterOutlinesCanBeWritten) {
  const auto without_hyphens = [](std::string steno) {
    std::erase(steno, '-');
    return steno;
  };
  for (const std::string& line : SplitString(StarterLines(), '\n')) {
    const std::string steno = line.substr(0, line.find(' '));
    const std::string keys = EncodeStenoText(kStandardLayout, steno);
    EXPECT_EQ(without_hyphens(KeysToStenoText(kStandardLayout, keys, '/')), without_hyphens(steno));
  }
}

TEST(Testimony, ReadsTheSameInOtherPeoplesIdioms) {
  Road road;
  std::vector<std::string> entries;
  std::vector<std::string> expected;
  for (std::string line : SplitString(ReadLines(TEST_DATA "/testimony/idioms.txt"), '\n')) {
    if (line.starts_with("> ")) expected.push_back(line.substr(2));
    if (line.empty() || line.starts_with("//") || line.starts_with("> ")) continue;
    ReplaceAll(line, "|}", "\n}");  // this bar belongs to a command
    for (std::string entry : SplitString(line, '|')) {
      ReplaceAll(entry, "\n", "|");
      entries.push_back(entry);
    }
  }
  road.WriteEntries(entries);
  road.End();
  EXPECT_THAT(road.Paragraphs(), testing::ElementsAreArray(expected));
}

TEST(Testimony, BeginsOnTheFirstLineThoughTheWriterIsTriedWithAPeriod) {
  const std::vector<std::vector<std::string>> beginnings = {
      {"{.}", "{Q}"}, {"{.}{Q}"}, {"{?}{Q}"}, {"{.}", "{N}", "{Q}"}};
  for (std::vector<std::string> entries : beginnings) {
    SCOPED_TRACE(testing::PrintToString(entries));
    Road road;
    entries.insert(entries.end(), {"where", "{A}", "here"});
    road.WriteEntries(entries);
    road.End();
    EXPECT_THAT(road.Paragraphs(), testing::ElementsAre("Q Where?", "A Here"));
  }
}

// The stroke's own entry comes first, since "-GS" is often another ending.
TEST(Testimony, ReadsEndingsInsideTheStrokeOfAWord) {
  Road road("HE = he\nWAUBG = walk\nSTAEUG = stag\nSTAEUGS = station");
  road.registry.dictionaries.SetOptions(std::make_shared<DixOptions>(MakeDixOptions(road.user)));
  SetSpellChecker([](std::string_view word) { return word.starts_with("walk"); });
  road.Write("HE WAUBGS HE WAUBGZ HE WAUBGD STAEUGS");
  road.End();
  SetSpellChecker({});
  EXPECT_EQ(road.Text(), "He walks he walks he walked station");
}

using Outlines = std::map<std::string, std::string>;

bool IsRowOfWords(const std::string& outline, const Outlines& words) {
  for (auto cut = outline.find('/'); cut != std::string::npos; cut = outline.find('/', cut + 1)) {
    const std::string rest = outline.substr(cut + 1);
    if (!words.contains(outline.substr(0, cut))) continue;
    if (words.contains(rest) || IsRowOfWords(rest, words)) return true;
  }
  return false;
}

// If "many" had the outline of "men" followed by that of "I", "the men I saw" would read "the many
// saw".
TEST(StarterDictionary, HasNoOutlineThatIsOtherWordsInARow) {
  Outlines words;
  std::set<std::string> keys;
  for (const std::string& line : SplitString(TrimBlanks(StarterLines()), '\n')) {
    const auto equals = line.find(" = ");
    if (equals == std::string::npos) continue;
    const std::string outline = line.substr(0, equals);
    EXPECT_TRUE(keys.insert(EncodeStenoText(kStandardLayout, outline)).second) << line;
    if (line[equals + 3] != '{') words[outline] = line.substr(equals + 3);
  }
  ASSERT_FALSE(words.empty());
  for (const auto& [outline, word] : words) EXPECT_FALSE(IsRowOfWords(outline, words)) << word;
}

/// If "little" began with the stroke of "-ly", "my own little girl" would read "my only ...".
TEST(StarterDictionary, ReadsTwoCommonWordsInARowAsThese) {
  constexpr std::size_t kCommonWords = 600;
  std::unordered_map<std::string, std::string> words;
  std::vector<std::string> common;
  for (const std::string& line : SplitString(TrimBlanks(StarterLines()), '\n')) {
    const auto equals = line.find(" = ");
    const std::string outline = line.substr(0, equals);
    words[outline] = line.substr(equals + 3);
    if (common.size() < kCommonWords && IsLetter(line[equals + 3])) common.push_back(outline);
  }
  ASSERT_EQ(common.size(), kCommonWords);
  for (const std::string& first : common) {
    for (const std::string& second : common) {
      const std::string both = first + '/' + second + '/';
      for (auto end = both.find('/', first.size() + 1); end != both.npos;
           end = both.find('/', end + 1)) {
        const auto other = words.find(both.substr(0, end));
        EXPECT_EQ(other, words.end()) << words[first] << ' ' << words[second] << ": " << end;
      }
    }
  }
}

}  // namespace
}  // namespace quorvex
