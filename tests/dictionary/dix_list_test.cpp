#include <gmock/gmock.h>

#include "dictionary/list/dix_printout.h"
#include "dictionary/listed_dictionary.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using Move = DixList::Move;

TEST(DixList, MarksByKeysAndClicks) {
  ListedDictionary d;
  const auto move = [&](Move where, bool extend = false) {
    d.list.MoveCursor(where, extend, {0, 2});
  };
  move(Move::kPageDown);
  move(Move::kLast, true);
  EXPECT_THAT(d.Marked(), ElementsAre("cat", "dog", "eel"));
  move(Move::kFirst, true);
  EXPECT_THAT(d.Marked(), ElementsAre("ant", "bee", "cat"));
  move(Move::kUp);
  EXPECT_THAT(d.Marked(), ElementsAre("ant"));

  d.list.DeselectAll();
  d.list.ToggleMark();
  move(Move::kPageDown);
  d.list.ToggleMark();
  move(Move::kDown);
  EXPECT_THAT(d.Marked(), ElementsAre("ant", "cat"));

  d.list.DeselectAll();
  d.list.BeginBlock();
  move(Move::kDown);
  EXPECT_THAT(d.Marked(), ElementsAre("dog", "eel"));
  d.list.ClickRow(0, DixList::Click::kToggle);
  EXPECT_THAT(d.Marked(), ElementsAre("ant", "dog", "eel"));
  move(Move::kDown);
  EXPECT_THAT(d.Marked(), ElementsAre("bee"));
}

TEST(DixList, MarksStayOnTheirEntriesWhenRowsMove) {
  ListedDictionary d;
  d.Mark(2, 3);
  d.dictionary->StoreEntry(Entry("AEUP", "ape"));
  EXPECT_THAT(d.Marked(), ElementsAre("cat", "dog"));
  EXPECT_EQ(d.list.CurrentEntry()->text, "dog");

  d.list.SortByColumn(DixSortKind::kText);
  EXPECT_EQ(d.list.CurrentRow(), 1);
  d.dictionary->DeleteEntry(Entry("TKOG"));
  d.list.FollowChanges();
  EXPECT_THAT(d.Marked(), ElementsAre("cat"));
}

TEST(DixList, JumpsToWhatIsTypedInEitherDirection) {
  for (const bool ascending : {true, false}) {
    ListedDictionary d;
    d.list.SetOrder(DixSortKind::kText, ascending);
    d.list.SelectText("d");
    EXPECT_EQ(d.list.CurrentEntry()->text, "dog");
    d.list.SelectText("zebra");
    EXPECT_EQ(d.list.CurrentEntry()->text, "eel");
    d.list.GoToLastEditPoint();
    EXPECT_EQ(d.list.CurrentEntry()->text, "dog");
    d.list.SetOrder(DixSortKind::kSteno, ascending);
    for (const char letter : {'k', 'a', 't'}) d.list.TypeAhead(letter, kStandardLayout);
    EXPECT_EQ(d.list.CurrentEntry()->text, "cat");
  }
}

int Letters(std::string_view text) { return static_cast<int>(text.size()); }

TEST(DixCells, WrapAndSqueeze) {
  EXPECT_THAT(WrapCellText("one two three", 8, Letters), ElementsAre("one two ", "three"));
  EXPECT_THAT(WrapCellText("abcdefg", 3, Letters), ElementsAre("abc", "def", "g"));
  EXPECT_THAT(WrapCellText("ab", 0, Letters), ElementsAre("a", "b"));
  EXPECT_THAT(WrapCellText("", 3, Letters), ElementsAre(""));
  EXPECT_EQ(SqueezeSteno(" K  A  T ", 5), " K AT");
  EXPECT_EQ(SqueezeSteno(" KAT", 3), " KA");
}

TEST(DixPrintout, PrintsEveryLetterOnceAndInsideThePage) {
  std::vector<NumberedEntry> entries;
  for (int i = 0; i < 400; ++i) entries.push_back({i + 1, Entry(MadeSteno(i), MadeText(i))});
  entries[200].entry.text = std::string(9000, 'x');  // longer than the window's column
  std::string expected;
  for (const NumberedEntry& row : entries) expected += row.entry.text;

  UserSettings settings;
  settings.display.dix_print_steno = 0;
  const auto width = [](std::string_view text) { return 100 * Letters(text); };
  for (int columns = 1; columns <= 5; ++columns) {
    settings.display.dix_print_columns = columns;
    std::string printed;
    DixPrintout(settings, {width, width, 200}).Print("", entries, [&](const DixPage& page, auto) {
      for (const DixPage::Text& text : page.texts) {
        printed += text.text;
        EXPECT_LE(text.x + width(text.text), 12240 - 720);
        EXPECT_LE(text.y + 200, 15840 - 1440);
      }
      return true;
    });
    EXPECT_EQ(printed, expected) << columns;
  }
  settings.display.dix_print_steno = 2;
  EXPECT_FALSE(DixPrintout(settings, {width, width, 200}).HasRoom());
}

}  // namespace
}  // namespace quorvex
