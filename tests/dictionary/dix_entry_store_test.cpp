#include "dictionary/store/dix_entry_store.h"

#include <chrono>
#include <map>
#include <random>
#include <set>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "made_entries.h"
#include "support/fake_clock.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

std::vector<std::string> Texts(DixSortIndex& index) {
  std::vector<std::string> texts;
  for (int i = 0; i < index.GetCount(); ++i) {
    DixEntry entry;
    EXPECT_EQ(index.GetEntryAt(i, entry), DixResult::kDone);
    texts.push_back(entry.text);
  }
  return texts;
}

void Add(DixEntryStore& store, std::initializer_list<DixEntry> entries, unsigned flags = 0) {
  for (DixEntry entry : entries) EXPECT_EQ(store.AddEntry(entry, flags), DixResult::kDone);
}

DixSort By(DixSortKind kind, bool ascending = true, std::string steno = {}, std::string text = {}) {
  return {kind, ascending, std::move(steno), std::move(text)};
}

TEST(DixSortIndex, SortsAndFilters) {
  DixEntryStore store;
  Add(store, {Entry("KAT", "cat"), Entry("TKOG", "Dog of war"), Entry("KAT TKOG", "a b  "),
              Entry("\"zz\"", "Sleep"), Entry("TPHOET", "\xC9t\xE9")});
  DixSortIndex& index = store.CreateIndex();

  const struct {
    const char* what;
    DixSort sort;
    std::vector<std::string> texts;
  } cases[] = {
      {"steno", By(DixSortKind::kSteno), {"cat", "a b  ", "\xC9t\xE9", "Dog of war", "Sleep"}},
      {"descending",
       By(DixSortKind::kSteno, false),
       {"Sleep", "Dog of war", "\xC9t\xE9", "a b  ", "cat"}},
      {"text", By(DixSortKind::kText), {"Dog of war", "Sleep", "a b  ", "cat", "\xC9t\xE9"}},
      {"words", By(DixSortKind::kWords), {"cat", "Sleep", "\xC9t\xE9", "Dog of war", "a b  "}},
      {"any case", By(DixSortKind::kSteno, true, "", "o"), {"Dog of war"}},
      {"accents too", By(DixSortKind::kSteno, true, "", "\xE9t"), {"\xC9t\xE9"}},
      {"capitals count", By(DixSortKind::kSteno, true, "", "^[A-Z]"), {"Dog of war", "Sleep"}},
      {"middle of a key", By(DixSortKind::kSteno, true, "AT TK"), {"a b  "}},
      {"text key", By(DixSortKind::kSteno, true, "^zz$"), {"Sleep"}},
      {"both", By(DixSortKind::kSteno, true, "TKOG", "b"), {"a b  "}},
      {"not an expression", By(DixSortKind::kSteno, true, "", "(cat"), {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    index.SetSort(c.sort);
    EXPECT_EQ(Texts(index), c.texts);
  }

  index.SetSort(By(DixSortKind::kText, false));
  DixEntry probe;
  probe.text = "b";
  EXPECT_EQ(index.Find(probe), 3) << "counted in ascending order";
  EXPECT_EQ(index.Find(probe, DixSortIndex::kExactMatch), -1);
  probe.text = "\xFF";
  EXPECT_EQ(index.Find(probe), -1);
  EXPECT_EQ(index.PositionOfId(index.GetIdAt(3)), 3);
  EXPECT_EQ(index.GetEntryAt(5, probe), DixResult::kNoSuchPosition);
  EXPECT_EQ(index.GetEntryAt(-1, probe), DixResult::kNoSuchPosition);
  EXPECT_EQ(store.CreateIndex().DeleteAt(9), DixResult::kNoSuchPosition);
}

TEST(DixSortIndex, DeletesSeveralRowsByTheirFirstPositions) {
  DixEntryStore store;
  Add(store, {Entry("KAT", "a"), Entry("KAT KAT", "b"), Entry("KAT KAT KAT", "c")});
  DixSortIndex& index = store.CreateIndex();
  EXPECT_EQ(index.GetCount(), 3);
  index.MarkDeletedAt(0);
  index.MarkDeletedAt(2);
  EXPECT_EQ(index.GetCount(), 3);
  store.MarkAllIndexesStale();
  EXPECT_THAT(Texts(index), ElementsAre("b"));
}

/// Counting a use moves the entry in an index that is sorted by use, even if other entries are
/// around it.
TEST(DixSortIndex, FollowsCountedUses) {
  FakeClock clock;
  DixEntryStore store;
  Add(store, {Entry("KAT", "a"), Entry("TKOG", "b"), Entry("TPEURB", "c")});
  DixSortIndex& by_use = store.CreateIndex();
  by_use.SetSort(By(DixSortKind::kUseCount, false));
  DixSortIndex& by_time = store.CreateIndex();
  by_time.SetSort(By(DixSortKind::kUsed));
  EXPECT_EQ(by_use.GetCount() + by_time.GetCount(), 6);
  for (const char* steno : {"TPEURB", "KAT", "TPEURB"}) {
    clock.Advance(std::chrono::seconds(5));
    DixEntry query = Entry(steno);
    store.FindByKeyPrefix(query, true);
  }
  EXPECT_THAT(Texts(by_use), ElementsAre("c", "a", "b"));
  EXPECT_THAT(Texts(by_time), ElementsAre("b", "a", "c"));
  by_use.DeleteAt(0);
  EXPECT_THAT(Texts(by_time), ElementsAre("b", "a"));
}

TEST(DixEntryStore, UndoesAndRedoesInGroups) {
  FakeClock clock;
  DixEntryStore store;
  DixSortIndex& index = store.main_index();
  const auto undo = [&] {
    store.MarkRedoBoundary();
    while (store.Undo() == DixResult::kDone) continue;
  };
  const auto redo = [&] {
    store.MarkUndoBoundary();
    while (store.Redo() == DixResult::kDone) continue;
  };

  EXPECT_EQ(store.MarkUndoBoundary(), DixResult::kUndoEmpty);
  Add(store, {Entry("KAT", "cat")}, DixEntryStore::kForUndo | DixEntryStore::kStampCreated);
  store.MarkUndoBoundary();
  DixEntry dog = Entry("KAT", "dog");
  EXPECT_EQ(store.AddEntry(dog), DixResult::kKeyExists);
  clock.Advance(std::chrono::hours(1));
  EXPECT_EQ(store.ReplaceEntry(Entry("KAT"), dog, DixEntryStore::kForUndo), DixResult::kDone);
  EXPECT_EQ(dog.modified - dog.created, 3600);
  EXPECT_THAT(Texts(index), ElementsAre("dog"));

  undo();
  EXPECT_THAT(Texts(index), ElementsAre("cat"));
  undo();
  EXPECT_EQ(index.GetCount(), 0);
  redo();
  EXPECT_THAT(Texts(index), ElementsAre("cat"));
  redo();
  EXPECT_THAT(Texts(index), ElementsAre("dog"));

  // While the old entry of a key is in the undo list, the translator defines the key anew.
  store.MarkUndoBoundary();
  EXPECT_EQ(store.DeleteEntry(Entry("KAT"), DixEntryStore::kForUndo), DixResult::kDone);
  Add(store, {Entry("KAT", "brief")});
  undo();
  EXPECT_THAT(Texts(index), ElementsAre("dog"));
  redo();
  EXPECT_THAT(Texts(index), ElementsAre("brief")) << "what undo hid comes back";

  undo();
  Add(store, {Entry("TKOG", "new")});
  EXPECT_FALSE(store.CanRedo());
}

TEST(DixEntryStore, RefusesToReplaceOneEntryByTheKeyOfAnother) {
  DixEntryStore store;
  Add(store, {Entry("KAT", "cat"), Entry("TKOG", "dog")});
  DixEntry moved = Entry("TKOG", "cat");
  EXPECT_EQ(store.ReplaceEntry(Entry("KAT"), moved), DixResult::kKeyExists);
  EXPECT_EQ(store.main_index().GetCount(), 2);
}

/// Makes thousands of random changes and compares lookups and orders with those of the simplest
/// possible dictionary.
TEST(DixEntryStore, AnswersLikeANaiveDictionary) {
  std::mt19937 random(4);
  const auto pick = [&](int count) { return static_cast<int>(random() % count); };
  const std::string strokes[] = {"KAT", "TKOG", "-S", "#", "STKPWHRAO*EUFRPBLGTSDZ"};
  const auto random_steno = [&] {
    std::string steno = strokes[pick(5)];
    for (int more = pick(4); more > 0; --more) steno += " " + strokes[pick(5)];
    return steno;
  };

  DixEntryStore store;
  DixSortIndex& by_text = store.CreateIndex();
  by_text.SetSort(By(DixSortKind::kText));
  std::map<std::string, std::string> naive;
  for (int round = 0; round < 4000; ++round) {
    DixEntry entry = Entry(random_steno(), MadeText(pick(500)));
    const bool exists = naive.contains(entry.key);
    if (pick(3) > 0) {
      EXPECT_EQ(store.AddEntry(entry), exists ? DixResult::kKeyExists : DixResult::kDone);
      naive.emplace(entry.key, entry.text);
    } else {
      EXPECT_EQ(store.DeleteEntry(entry), exists ? DixResult::kDone : DixResult::kNoSuchEntry);
      naive.erase(entry.key);
    }

    DixEntry query = Entry(random_steno(), "before");
    std::string longest;
    bool longer = false;
    for (const auto& [key, text] : naive) {
      if (query.key.starts_with(key) && key.size() > longest.size()) longest = key;
      longer = longer || (key.size() > query.key.size() && key.starts_with(query.key));
    }
    const DixEntryStore::PrefixMatch match = store.FindByKeyPrefix(query, false);
    ASSERT_EQ(match.key_bytes, longest.size());
    ASSERT_EQ(match.longer, longer);
    ASSERT_EQ(query.text, longest.empty() ? "before" : naive[longest]);

    if (round % 500 != 0) continue;
    std::vector<std::string> in_steno_order;
    for (const auto& [key, text] : naive) in_steno_order.push_back(text);
    EXPECT_EQ(Texts(store.main_index()), in_steno_order);
    std::ranges::sort(in_steno_order);
    EXPECT_EQ(Texts(by_text), in_steno_order);
  }
}

TEST(DixEntryStore, ExpandsTextKeys) {
  const struct {
    const char* text;
    const char* typed;
    int length;
    const char* text_after;
    const char* typed_after;
  } cases[] = {
      {"", "see teh", 3, "", "the"},
      {"", "teh", 0, "", "teh"},            // nothing is in front of the word
      {"", "see ateh", 0, "", "see ateh"},  // it is only part of a word
      {"go teh way", "x teh", 0, "go the way", "x teh"},
      {"ateh tehs", "", 0, "ateh tehs", ""},
      {"(50%)", "", 0, "(half)", ""},
      {"", "up 50%", 3, "", "half"},
      {"I saw =MR. SMITH.", "", 0, "I saw Jones.", ""},
      {"teh 50%", "", 0, "teh half", ""},  // only one key is replaced, the first in steno order
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.text) + "/" + c.typed);
    DixEntryStore store;
    Add(store, {Entry("\"teh\"", "the"), Entry("\"50%\"", "half"), Entry("\"=MR. SMITH\"", "Jones"),
                Entry("KAT", "cat")});
    DixEntry target = Entry("KAT", c.text);
    std::string typed = c.typed;
    EXPECT_EQ(store.MatchTextKeys(target, typed), c.length);
    EXPECT_EQ(target.text, c.text_after);
    EXPECT_EQ(typed, c.typed_after);
  }
}

/// If several text keys fit, the first in steno order must be used, however they are found.
TEST(DixEntryStore, ExpandsTextKeysLikeANaiveSearch) {
  std::mt19937 random(7);
  const char* pieces[] = {"a", "b", "A", "'", "-", " ", ".", "5", "ab"};
  const auto random_text = [&](int most) {
    std::string text;
    for (int i = static_cast<int>(random() % most) + 1; i > 0; --i) text += pieces[random() % 9];
    return text;
  };
  for (int round = 0; round < 3000; ++round) {
    DixEntryStore store;
    std::map<std::string, std::string> keys;
    for (int i = 0; i < 6; ++i) keys.emplace(random_text(4), std::to_string(i));
    for (const auto& [key, text] : keys) Add(store, {Entry('"' + key + '"', text)});
    DixEntry target = Entry("KAT", random_text(9));
    std::string typed = random_text(9);
    SCOPED_TRACE(target.text + "/" + typed);

    std::string text = target.text;
    std::string expanded = typed;
    int length = 0;
    for (const auto& [key, replacement] : keys) {
      if (ReplaceAll(text, key, replacement, true)) break;
      if (typed.size() > key.size() && typed.ends_with(key) &&
          !IsWordChar(typed[typed.size() - key.size() - 1])) {
        expanded = replacement;
        length = static_cast<int>(key.size());
        break;
      }
    }
    ASSERT_EQ(store.MatchTextKeys(target, typed), length);
    ASSERT_EQ(target.text, text);
    ASSERT_EQ(typed, expanded);
  }
}

}  // namespace
}  // namespace quorvex
