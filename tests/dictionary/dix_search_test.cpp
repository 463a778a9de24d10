#include "dictionary/search/dix_search.h"

#include <gmock/gmock.h>

#include "dictionary/listed_dictionary.h"
#include "dictionary/search/dix_statistics.h"
#include "dictionary/search/search_patterns.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

enum { kYes, kNo, kAll, kCancel };

TEST(DixReplace, ChangesTheFirstMatchAndExpandsGroupsOnce) {
  const char* cases[][4] = {{"xabcx", "(ab)c", "\\1", "xabx"},
                            {"ab", "(a)", "\\9", "\\9b"},
                            {"aa", "a", "b", "ba"},
                            {"\\one\\1", "(.*)", "\\1\\two", "\\one\\1\\two"},
                            {"Cat", "cat", "x", "Cat"},
                            {"cat", "(", "x", "cat"}};
  for (const auto& [text, pattern, replacement, expected] : cases) {
    ListedDictionary d({Entry("KAT", text)});
    d.user.Answer(str::kReplaceThisInstance, kYes);
    FindEntries(d.list, {.text_pattern = pattern, .new_text = replacement});
    EXPECT_THAT(d.Rows(), ElementsAre(expected));
  }
}

TEST(DixReplace, OffersEachEntryOnceAndIsOneStepOfUndo) {
  ListedDictionary d;
  d.dictionary->StoreEntry(Entry("TPOBGS", "fox"), CDixDoc::kNewEntry);
  d.user.Answer(str::kReplaceThisInstance, {kNo, kYes, kAll, kCancel});
  FindEntries(d.list, {.text_pattern = "^", .new_text = "z"});
  EXPECT_THAT(d.Rows(), ElementsAre("ant", "zbee", "zcat", "zdog", "zeel", "zfox"));
  d.dictionary->Undo();
  EXPECT_THAT(d.Rows(), ElementsAre("ant", "bee", "cat", "dog", "eel", "fox"));
}

TEST(DixReplace, MovesEntriesToOtherStenoUnlessTheyAreKeptOut) {
  ListedDictionary d(
      {Entry("KAT", "cat"), Entry("KOT", "cot"), Entry("HAT", "hat"), Entry("\"Kx\"", "x")});
  d.user.Answer(str::kReplaceThisInstance, kAll);
  d.user.Answer(str::kBatchEntryAlreadyDefined, CDixDoc::kKeepOriginal);
  FindEntries(d.list, {.steno_pattern = "K", .new_steno = "H"});
  EXPECT_THAT(d.Rows(), ElementsAre("cat", "cot", "hat", "x"));
  EXPECT_EQ(TextOf(*d.dictionary, "KAT"), "cat");
  EXPECT_EQ(TextOf(*d.dictionary, "HOT"), "cot");
  EXPECT_EQ(TextOf(*d.dictionary, "\"Hx\""), "x");
}

TEST(DixFind, ShowsAllAgainWhenNothingIsFound) {
  ListedDictionary d;
  FindEntries(d.list, {.steno_pattern = "AOE", .text_pattern = "l$"});
  EXPECT_THAT(d.Rows(), ElementsAre("eel"));
  FindEntries(d.list, {.text_pattern = "("});
  EXPECT_THAT(d.user.Asked(), ElementsAre(str::kNotFound));
  EXPECT_EQ(d.list.GetRowCount(), 5);
}

TEST(DixStatistics, EveryShortcutOfANewUserFindsItsKind) {
  std::vector<DixEntry> entries;
  std::string steno = "KAT";
  for (const char* text :
       {"New York", "{^ing}", "McCoy", "{M:x}", "12", "twelve", "FBI", "{<a}", "{Q}", "{#N}",
        "{S:A}", "a{~}b", "{=KAT}", "{&a}", "\\a\\B{^}", "\\a-\\{#N}\\{Q}", "\\a\\b\\c\\."}) {
    entries.push_back(Entry(steno += " KAT", text));
  }
  ListedDictionary d(entries);
  const DixStatistics statistics = *CountEntries(*d.dictionary, DefaultSettings());
  ASSERT_EQ(statistics.steno.size(), 15u);
  ASSERT_EQ(statistics.text.size(), 32u);
  for (const auto& rows : {statistics.steno, statistics.text}) {
    EXPECT_EQ(rows[0].count, std::ssize(entries));
    for (const DixStatistics::Row& row : rows) EXPECT_GT(row.count, 0) << row.name;
  }
  EXPECT_EQ(statistics.steno[1].count, 1);
  d.user.CancelProgressAfter(2);
  EXPECT_FALSE(CountEntries(*d.dictionary, DefaultSettings()));
}

TEST(SearchPatterns, TakeTypedTextLiterally) {
  using Kind = PatternPiece::Kind;
  using Times = PatternPiece::Times;
  const std::pair<PatternPiece, const char*> cases[] = {
      {{Kind::kText, "ab", Times::kAny}, "(ab)*"},
      {{Kind::kText, "don't.", Times::kOnce}, "don't\\."},
      {{Kind::kDigit, "\\d", Times::kExactly, 3}, "\\d{3}"},
      {{Kind::kRange, "0-9", Times::kAtLeastOnce}, "[0-9]+"},
      {{Kind::kNoneOf, "^", Times::kBetween, 1, 2}, "[^\\^]{1,2}"},
      {{Kind::kNotInRange, "az", Times::kOnce}, "refused"}};
  for (const auto& [piece, pattern] : cases)
    EXPECT_EQ(piece.ToPattern().value_or("refused"), pattern);
  EXPECT_EQ(AnchorEnd("5\\$$", false), "5\\$");
  EXPECT_EQ((SearchShortcut{"", "^{}"}).PatternFor("a.{w}", {}), "^a\\.\\{w\\}");
}

}  // namespace
}  // namespace quorvex
