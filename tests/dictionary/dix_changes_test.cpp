#include <gmock/gmock.h>

#include "dictionary/dix_merge.h"
#include "made_entries.h"
#include "string_ids/dictionary.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

constexpr int kSingleQuestion = str::kStenoAlreadyDefined;
constexpr int kBatchQuestion = str::kBatchEntryAlreadyDefined;
constexpr int kRestQuestion = str::kRemainingMatchingEntries;

struct CountingView : DixObserver {
  void OnDictionaryChanged() override { ++updates; }
  int updates = 0;
};

class Changes : public testing::Test {
 protected:
  Changes() {
    auto asking = std::make_shared<DixOptions>();
    asking->make_conflicts = true;
    registry.SetOptions(asking);
    dictionary = registry.Open(folder / "a.dix");
    dictionary->AddObserver(view);
  }
  ~Changes() override { dictionary->RemoveObserver(view); }

  std::string TextOf(std::string_view steno) {
    DixEntry entry = Entry(steno);
    return dictionary->Lookup(entry) ? entry.text : "-";
  }

  ScriptedPrompts user;
  TempFolder folder;
  DixRegistry registry;
  DixRegistry::Lease dictionary;
  CountingView view;
};

TEST_F(Changes, AskAboutStenoThatHasAnotherText) {
  const struct {
    const char* what;
    const char* stored;
    int answer_so_far;
    std::vector<int> pressed;  // answers to the first question and the next one
    int answer;
    const char* text;
  } cases[] = {
      {"nothing stored", nullptr, CDixDoc::kSingle, {}, 0, "new"},
      {"the same", "new", CDixDoc::kSingle, {}, -1, "new"},
      {"an empty text", "", 1, {}, 1, "new"},
      {"overwrite", "old", CDixDoc::kSingle, {0}, 0, "new"},
      {"conflict", "old", CDixDoc::kSingle, {1}, 1, "\\old\\new"},
      {"third choice", "\\a\\b", CDixDoc::kSingle, {1}, 1, "\\a\\b\\new"},
      {"keep", "old", CDixDoc::kSingle, {2}, 2, "old"},
      {"closed", "old", CDixDoc::kSingle, {-2}, -2, "old"},
      {"batch", "old", 0, {1}, 1, "\\old\\new"},
      {"batch asks again", "old", 2, {0}, 0, "new"},
      {"batch after a closed question", "old", -2, {2}, 2, "old"},
      {"overwrite the rest", "old", 0, {3, 0}, 3, "new"},
      {"keep the rest", "old", 0, {3, 1}, 4, "old"},
      {"stop, then closed", "old", 0, {3, -2}, -2, "old"},
      {"rest, overwritten", "old", 3, {}, 3, "new"},
      {"rest, kept", "old", 4, {}, 4, "old"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    dictionary->DeleteEntry(Entry("KAT"));
    if (c.stored) dictionary->StoreEntry(Entry("KAT", c.stored));
    user.Forget();
    if (!c.pressed.empty()) {
      user.Answer(c.answer_so_far == CDixDoc::kSingle ? kSingleQuestion : kBatchQuestion,
                  c.pressed[0]);
    }
    if (c.pressed.size() > 1) user.Answer(kRestQuestion, c.pressed[1]);
    EXPECT_EQ(dictionary->AddEntryWithPrompt(Entry("KAT", "new"), c.answer_so_far), c.answer);
    EXPECT_EQ(TextOf("KAT"), c.text);
    EXPECT_EQ(user.questions().size(), c.pressed.size());
  }
  user.Answer(kBatchQuestion, 2);
  user.Forget();
  dictionary->AddEntryWithPrompt(Entry("KAT", "new"), 0);
  EXPECT_EQ(user.questions()[0].extra, "KAT = old (New entry: new)");
}

TEST_F(Changes, UpdateTheViewsAndCanBeUndone) {
  dictionary->StoreEntry(Entry("KAT", "cat"), CDixDoc::kNewEntry);
  dictionary->StoreEntry(Entry("KAT", "cats"), CDixDoc::kNewEntry);
  dictionary->AddTextKeyEntry("teh", "the");
  EXPECT_EQ(view.updates, 3);
  {
    const CDixDoc::Batch batch(*dictionary);
    dictionary->DeleteEntry(Entry("KAT"));
  }
  EXPECT_EQ(view.updates, 3);
  // The window has read the entry before the translator deletes it. An edit in the window must
  // still be stored.
  dictionary->ReplaceEntry(Entry("KAT", "cats"), Entry("KAT", "catty"));
  EXPECT_EQ(TextOf("KAT"), "catty");
  dictionary->Undo();
  EXPECT_EQ(TextOf("KAT"), "-");
  EXPECT_EQ(TextOf("\"teh\""), "the") << "one change at a time";
  while (dictionary->store().CanUndo()) dictionary->Undo();
  EXPECT_EQ(dictionary->GetIndex().GetCount(), 0);
}

TEST_F(Changes, MergeConflictsWithoutAQuestion) {
  const auto conflict = [](std::string_view steno, std::string_view text, std::string data) {
    DixEntry entry = Entry(steno, text);
    entry.SetAIData(data);
    return entry;
  };
  const std::string closed(
      "\0\0"
      "0",
      3);
  dictionary->StoreEntry(conflict("A", "\\a\\b", "xxxyyy"));
  dictionary->StoreEntry(conflict("O", "\\a\\b", "xxx" + closed));
  dictionary->StoreEntry(conflict("E", "\\a\\b", "xxxyyyq"));
  dictionary->StoreEntry(conflict("AU", "\\c\\b", "xx1"));
  dictionary->StoreEntry(Entry("U", "plain"));
  {
    const auto from = registry.Open(folder / "b.dix");
    for (const char* steno : {"A", "O", "E", "U", "AO", "AU"}) {
      from->StoreEntry(conflict(steno, "\\b\\c", "yyyzzz"));
    }
    MergeDictionary(*dictionary, *from);
  }
  const std::pair<const char*, std::string> expected[] = {{"A", "xxxyyyzzz"}, {"O", "xxx" + closed},
                                                          {"E", "xxxyyyzzz"}, {"U", "yyyzzz"},
                                                          {"AO", "yyyzzz"},   {"AU", "xx2yyyzzz"}};
  for (const auto& [steno, data] : expected) {
    DixEntry entry = Entry(steno);
    EXPECT_TRUE(dictionary->Lookup(entry));
    EXPECT_EQ(entry.text, "\\b\\c") << steno;
    EXPECT_EQ(entry.GetAIData(), data) << steno;
  }
  EXPECT_THAT(user.questions(), testing::IsEmpty());
}

TEST_F(Changes, MergeFiftyThousandEntriesWithOneAnswer) {
  constexpr int kEntries = 50'000;
  {
    auto from = registry.Open(folder / "b.dix");
    {
      const CDixDoc::Batch both(*from);
      const CDixDoc::Batch batch(*dictionary);
      for (int i = 0; i < kEntries; ++i) {
        from->StoreEntry(Entry(MadeSteno(i), "theirs"));
        if (i % 2 == 0) dictionary->StoreEntry(Entry(MadeSteno(i), "ours"));
      }
    }
    registry.Close(from);
  }
  user.Forget();
  user.Answer(kBatchQuestion, {0, 1, 2, 3});
  user.Answer(kRestQuestion, 1);
  MergeDictionary(*dictionary, folder / "b.dix", registry);
  EXPECT_THAT(user.Asked(), ElementsAre(kBatchQuestion, kBatchQuestion, kBatchQuestion,
                                        kBatchQuestion, kRestQuestion));
  EXPECT_EQ(registry.FindOpen(folder / "b.dix"), nullptr);

  std::map<std::string, int> texts;
  DixEntry entry;
  for (int i = 0; i < kEntries; ++i) {
    dictionary->GetIndex().GetEntryAt(i, entry);
    ++texts[entry.text];
  }
  EXPECT_EQ(texts["ours"], kEntries / 2 - 2);
  EXPECT_EQ(texts["theirs"], kEntries / 2 + 1);
  EXPECT_EQ(texts["\\ours\\theirs"], 1);

  // The merge can be undone in one step, and it is in the journal although nobody has saved the
  // dictionary.
  dictionary->RemoveObserver(view);
  dictionary.reset();
  dictionary = registry.Open(folder / "a.dix");
  EXPECT_EQ(dictionary->GetIndex().GetCount(), kEntries);
  dictionary->AddObserver(view);
}

TEST_F(Changes, MergeStopsWhenTheUserSaysSo) {
  auto from = registry.Open(folder / "b.dix");
  for (const char* steno : {"A", "O", "E"}) from->StoreEntry(Entry(steno, "new"));
  std::vector<std::string> order;
  DixEntry entry;
  for (int i = 0; i < 3; ++i) {
    from->GetIndex().GetEntryAt(i, entry);
    order.push_back(DixEntryStenoText(entry));
  }
  dictionary->StoreEntry(Entry(order[1], "old"));
  user.Answer(kBatchQuestion, Answer::kClosed);
  dictionary->store().MarkUndoBoundary();
  MergeDictionary(*dictionary, *from);
  EXPECT_EQ(TextOf(order[0]), "new");
  EXPECT_EQ(TextOf(order[1]), "old");
  EXPECT_EQ(TextOf(order[2]), "-");

  while (dictionary->store().Undo() == DixResult::kDone) continue;
  EXPECT_EQ(dictionary->GetIndex().GetCount(), 1) << "one undo group";

  user.CancelProgressAfter(0);
  MergeDictionary(*dictionary, *from);
  EXPECT_EQ(dictionary->GetIndex().GetCount(), 1);
}

TEST_F(Changes, AMergeTakesNothingThatADamagedFileHasLost) {
  const auto from = registry.Open(folder / "damaged.dix");
  from->StoreEntry(Entry("KAT", "!Err!"));
  dictionary->StoreEntry(Entry("KAT", "cat"));
  MergeDictionary(*dictionary, *from);
  EXPECT_EQ(TextOf("KAT"), "cat");
}

}  // namespace
}  // namespace quorvex
