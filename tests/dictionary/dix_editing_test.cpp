#include <gmock/gmock.h>

#include "core/files/files.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/editing/dictionary_build.h"
#include "dictionary/editing/dix_transfer.h"
#include "dictionary/editing/entry_edits.h"
#include "dictionary/editing/entry_spelling.h"
#include "dictionary/editing/key_review.h"
#include "dictionary/listed_dictionary.h"
#include "string_ids/dictionary.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

TEST(DixEditing, EachCommandIsOneStepOfUndoAndRedo) {
  ListedDictionary d;
  d.user.Answer(str::kDeleteMarkedEntries, {Answer::kNo, Answer::kYes});
  d.Mark(1, 2);
  DeleteMarkedEntries(d.list);
  EXPECT_EQ(d.list.GetRowCount(), 5);
  DeleteMarkedEntries(d.list);
  DeleteMarkedEntries(d.list);  // a single entry is deleted without a question
  { const UndoGroup nothing_changes(*d.dictionary); }
  EXPECT_THAT(d.Rows(), ElementsAre("ant", "eel"));

  for (int round = 0; round < 2; ++round) {
    d.dictionary->Undo();
    EXPECT_THAT(d.Rows(), ElementsAre("ant", "dog", "eel"));
    d.dictionary->Undo();
    EXPECT_EQ(d.list.GetRowCount(), 5);
    EXPECT_FALSE(d.dictionary->store().CanUndo());
    d.dictionary->Redo();
    EXPECT_THAT(d.Rows(), ElementsAre("ant", "dog", "eel"));
    d.dictionary->Redo();
    EXPECT_FALSE(d.dictionary->store().CanRedo());
  }
  CDixDoc after_a_crash;
  ASSERT_TRUE(after_a_crash.OnOpenDocument(d.folder / "Own.dix"));
  EXPECT_EQ(after_a_crash.GetIndex().GetCount(), 2);
  after_a_crash.Undo();
  EXPECT_EQ(after_a_crash.GetIndex().GetCount(), 3) << "not all that the journal brought back";
  after_a_crash.Undo();
  EXPECT_EQ(after_a_crash.GetIndex().GetCount(), 5) << "both that went together";
}

TEST(DixEditing, AnEntryLeavesItsKeyOnlyWhenItGetsTheOther) {
  const struct {
    int answer;
    const char* old_key;
    const char* new_key;
  } cases[] = {{CDixDoc::kOverwrite, "", "cat"},
               {CDixDoc::kMakeConflict, "", "\\dog\\cat"},
               {CDixDoc::kKeepOriginal, "cat", "dog"},
               {Answer::kClosed, "cat", "dog"}};
  for (const auto& c : cases) {
    ListedDictionary d;
    d.user.Answer(str::kStenoAlreadyDefined, c.answer);
    EXPECT_FALSE(d.dictionary->ReplaceEntry(Entry("KAT"), Entry("TKOG", "cat")));
    ChangeEntry(*d.dictionary, Entry("KAT", "cat"), Entry("TKOG", "cat"));
    EXPECT_EQ(TextOf(*d.dictionary, "KAT"), c.old_key);
    EXPECT_EQ(TextOf(*d.dictionary, "TKOG"), c.new_key);
  }
}

TEST(DixTransfer, SeparatingTakesAwayOnlyWhatArrived) {
  ListedDictionary d;
  DixRegistry::Lease other = d.registry.Open(d.folder / "Other.dix");
  other->StoreEntry(Entry("PWAOE", "be"));
  other->StoreEntry(Entry("TKOG", "Doug"));
  d.user.Answer(str::kBatchEntryAlreadyDefined, {CDixDoc::kKeepOriginal, Answer::kClosed});
  d.Mark(0, 4);
  WriteSelection(d.list, d.folder / "Other.dix", Transfer::kMove, d.registry);
  EXPECT_THAT(d.Rows(), ElementsAre("bee", "dog", "eel"));
  EXPECT_EQ(TextOf(*other, "KAT"), "cat");

  d.user.Answer(str::kRemoveByUnmerging, {Answer::kNo, Answer::kYes});
  UnmergeDictionary(*d.dictionary, d.folder / "Other.dix", d.registry);
  EXPECT_THAT(d.Rows(), ElementsAre("bee", "dog", "eel"));
  EXPECT_THAT(d.user.questions().back().text, testing::HasSubstr("2 of 3 entries"));
  UnmergeDictionary(*d.dictionary, d.folder / "Other.dix", d.registry);
  EXPECT_THAT(d.Rows(), ElementsAre("eel"));
  d.dictionary->Undo();
  EXPECT_THAT(d.Rows(), ElementsAre("bee", "dog", "eel"));
}

TEST(DixTransfer, NothingIsLostToTheOwnFileOrAFullDisk) {
  ListedDictionary d;
  d.Mark(0, 4);
  std::filesystem::create_symlink(d.folder / "Own.dix", d.folder / "Link.dix");
  WriteSelection(d.list, d.folder / "Link.dix", Transfer::kMove, d.registry);
  UnmergeDictionary(*d.dictionary, d.folder / "Link.dix", d.registry);
  EXPECT_THAT(d.user.Asked(), ElementsAre(str::kReadIntoItself, str::kReadIntoItself));

  const DixRegistry::Lease other = d.registry.Open(d.folder / "Other.dix");
  SetFileFault([](std::string_view step, const auto&) { return step == "write"; });
  WriteSelection(d.list, d.folder / "Other.dix", Transfer::kMove, d.registry);
  WriteSelectionToClipboard(d.list, Transfer::kMove);
  SetFileFault({});
  EXPECT_EQ(d.list.GetRowCount(), 5);
}

TEST(EntrySpelling, KeepsEveryCorrectionAndPassesOverCommands) {
  ListedDictionary d(
      {Entry("A", "aa"), Entry("PW", "bb {zz} ok-cc"), Entry("TK", "dd"), Entry("E", "ee")});
  std::vector<std::string> asked;
  const auto ask = [&](const std::string& word) -> SpellingVerdict {
    asked.push_back(word);
    if (word == "dd") return {SpellingVerdict::kDeleteEntry};
    return {word == "ee" ? SpellingVerdict::kGoOn : SpellingVerdict::kReplace, "x" + word};
  };
  d.list.SelectRow(1);
  EntrySpelling(
      d.list, [](std::string_view word) { return word == "ok"; }, ask)
      .CheckToEnd();
  EXPECT_THAT(asked, ElementsAre("bb", "cc", "dd", "ee"));
  EXPECT_THAT(d.Rows(), ElementsAre("aa", "ee", "xbb {zz} ok-xcc"));
  EXPECT_EQ(d.list.CurrentRow(), 1);
}

TEST(DictionaryBuild, GoesBackAndForthAndOnFromAnyPlace) {
  const std::string lines = "cat|KAT|KA*T\r\n\r\ndog\r\neel|1|2|3|4|5\n";
  BuildList list(lines);
  list.StepBack();
  EXPECT_THAT(list.word().outlines, ElementsAre("KAT", "KA*T", "", ""));
  list.ReadNextWord();
  EXPECT_EQ(BuildList(lines, list.place() + 1).word().text, "dog");
  list.ReadNextWord();
  EXPECT_EQ(list.word().outlines.back(), "4|5");
  list.StepBack();
  list.StepBack();
  EXPECT_EQ(list.word().text, "cat");
  for (int word = 0; word < 3; ++word) list.ReadNextWord();
  EXPECT_TRUE(list.IsDone());
  EXPECT_EQ(BuildList(lines, list.place()).word().text, "cat");
}

TEST(DictionaryBuild, MakesConflictsButNotWithNumbers) {
  const char* cases[][2] = {{"their", "\\their\\there"},
                            {"2", "there"},
                            {"there", "there"},
                            {"\\a\\b", "\\a\\b\\there"},
                            {"\\there\\b", "\\there\\b"}};
  for (const auto& [before, after] : cases) {
    ListedDictionary d({Entry("THR", before)});
    StoreBuiltWord(*d.dictionary, "there~~place", kStandardLayout, Entry("THR").key);
    EXPECT_THAT(d.Rows(), ElementsAre(after));
  }
}

TEST(AIItems, FollowTheirAlternatives) {
  const std::string learned = WriteAIItems({{2, 4, 1}, {4, 2, 2}, kConflictLock});
  const struct {
    const char* edited;
    std::vector<AIItem> items;
  } cases[] = {{"\\there\\their", {{2, 4, 2}, {4, 2, 1}, kConflictLock}},
               {"\\they're\\there", {{2, 4, 1}, {4, 2, 2}, kConflictLock}},
               {"\\there", {{4, 2, 1}, kConflictLock}},
               {"there", {{2, 4, 1}, {4, 2, 2}, kConflictLock}}};
  for (const auto& c : cases) {
    EXPECT_EQ(ReadAIItems(FollowAlternatives(learned, "\\their\\there", c.edited)), c.items)
        << c.edited;
  }
}

TEST(KeyReview, DeletesFromTheFilesThatItListed) {
  ListedDictionary d;
  DixEntry commented = Entry("KAT", "Kat");
  commented.SetComment("witness");
  ASSERT_TRUE(DixFile::SaveCopy(d.folder / "a.dix", {commented}));
  ASSERT_TRUE(
      DixFile::SaveCopy(d.folder / "b.dix", {Entry("KAT", "{=KEUT}"), Entry("KEUT", "kit")}));
  KeyReview review(Entry("KAT", "typed so far"), d.registry, [] { return nullptr; });
  const auto look = [&] {
    review.Clear();
    review.LookIntoMain("Own", [&] { return d.dictionary.get(); });
    review.LookIntoSession();
    for (const char* name : {"a.dix", "missing.dix", "b.dix"})
      review.LookIntoFile("C:x", d.folder / name);
    std::vector<std::string> lines;
    for (const KeyReview::Line& line : review.lines()) lines.push_back(line.prefix + line.text);
    return lines;
  };
  EXPECT_THAT(look(), ElementsAre("Own(Main): cat", "C:x: Kat~~witness", "C:x: kit"));
  review.DeleteAllExcept(1);
  EXPECT_THAT(look(), ElementsAre("C:x: Kat~~witness"));
  EXPECT_FALSE(std::filesystem::exists(d.folder / "missing.dix"));
}

TEST(KeyReview, KeepsTheSessionsOwnDefinition) {
  ListedDictionary d;
  ASSERT_TRUE(DixFile::SaveCopy(d.folder / "job.dix", {Entry("KAT", "Kat")}));
  CDixDoc* const session = d.dictionary.get();
  KeyReview review(Entry("KAT", ""), d.registry, [session] { return session; });
  review.LookIntoSession();
  review.LookIntoFile("job", d.folder / "job.dix");
  ASSERT_EQ(review.lines().size(), 2);
  review.DeleteAllExcept(0);
  review.Clear();
  review.LookIntoSession();
  review.LookIntoFile("job", d.folder / "job.dix");
  ASSERT_EQ(review.lines().size(), 1);
  EXPECT_EQ(review.lines()[0].prefix, "(Temporary): ");
}

}  // namespace
}  // namespace quorvex
