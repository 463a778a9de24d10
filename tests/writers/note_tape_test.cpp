#include "writers/notes/note_tape.h"

#include "support/fake_clock.h"
#include "writers/notes_fixture.h"

namespace quorvex {
namespace {

using Move = NoteTape::Move;

struct Tape : OpenNotes {
  void Fill(int count) { ASSERT_TRUE(notes.AppendStrokes(std::vector(count, Stroke("S")))); }
  void Search(std::string_view steno) { tape.search.keys = StenoTextToKeys(steno, 0); }

  NoteTape tape{notes};
};

TEST_F(Tape, CursorStaysInTheUpperHalfAndMarksWhenAsked) {
  tape.MoveCursor(Move::kEnd);
  EXPECT_EQ(tape.cursor, 0);
  Fill(100);
  tape.lines = 20;
  tape.MoveCursor(Move::kPageDown);
  tape.MoveCursor(Move::kPageDown, true);
  EXPECT_EQ(std::tie(tape.anchor, tape.cursor, tape.top_stroke), std::tuple(20, 40, 30));
  tape.MoveCursor(Move::kPageUp);
  EXPECT_EQ(std::tie(tape.anchor, tape.cursor, tape.top_stroke), std::tuple(20, 20, 20));
  tape.MarkBlock();
  tape.MarkBlock();
  tape.MoveCursor(Move::kDown);
  EXPECT_EQ(StrokeCount(tape.GetMarkedOutline().keys), 3u);
  for (int i = 0; i < 5; ++i) tape.MoveEdge(true, true);
  tape.MoveEdge(false, false);
  EXPECT_EQ(std::tie(tape.anchor, tape.cursor), std::tuple(22, 22));
}

TEST_F(Tape, FindsOutlinesAcrossTheBlocksThatAreRead) {
  Fill(30000);
  const std::vector places = {0, 8191, 8193, 16383, 21807};
  for (const int place : places) {
    notes.WriteStroke(place, Stroke("KAT"));
    notes.WriteStroke(place + 1, Stroke("HRAOG"));
  }
  notes.WriteStroke(29999, Stroke("KAT"));
  Search("KAT/HRAOG");
  std::vector<int> found = {0};
  while (tape.FindSteno(true)) found.push_back(tape.cursor);
  EXPECT_EQ(found, places);
  EXPECT_EQ(tape.cursor, 29999);
  found.clear();
  while (tape.FindSteno(false)) found.insert(found.begin(), tape.cursor);
  EXPECT_EQ(found, places);
  tape.search.layout = kExtendedLayout;
  EXPECT_FALSE(tape.FindSteno(true));
}

TEST_F(Tape, ParagraphsThatBeginAlikeAreToldByTheirTime) {
  for (const std::uint8_t minute : {1, 2, 3}) {
    notes.AppendStroke(Stroke("-FRPBLGTS", {9, minute, 0, 40}));
    notes.AppendStroke(Stroke("KWRE", {9, minute, 1, 0}));
  }
  for (const auto& [minute, place] : {std::pair<std::uint8_t, int>{3, 4}, {1, 0}, {2, 2}, {7, 0}}) {
    tape.FindParagraph(std::vector{Stroke("-FRPBLGTS", {9, minute, 0, 41}), Stroke("KWRE")});
    EXPECT_EQ(tape.cursor, place);
  }
}

TEST_F(Tape, StrokesAreAddedStampedAndRemovedAtTheEndOnly) {
  FakeClock clock;
  ASSERT_TRUE(tape.AddStrokes({kStandardLayout, StenoTextToKeys("S/T/K", 0)}));
  tape.RemoveLastStroke();
  tape.MoveCursor(Move::kHome);
  tape.RemoveLastStroke();
  EXPECT_TRUE(tape.StampTime());
  EXPECT_EQ(Steno(), "S- T-");
  EXPECT_EQ(All()[0].time.hour, 9);
  EXPECT_EQ(All()[1].time.hour, 0);
  EXPECT_EQ(tape.cursor, 1);

  notes.close_allowed = false;
  EXPECT_FALSE(tape.AddStrokes({kStandardLayout, StenoTextToKeys("S", 0)}));
  EXPECT_EQ(notes.GetStrokeCount(), 2);
}

TEST(NotesArithmetic, FoldsAndZoom) {
  EXPECT_EQ(std::tuple(FoldOf(44, 45), FoldOf(45, 45), FoldOf(3, 0)), std::tuple(1, 2, 4));
  EXPECT_EQ(FirstStrokeOf(3, 45), 90);
  EXPECT_GT(FirstStrokeOf(2'000'000'000, 45), 2'000'000'000);
  for (const auto& [height, larger, smaller] :
       {std::tuple(-12, -13, -11), {-1, -2, -1}, {10, 11, 10}, {14, 15, 13}}) {
    EXPECT_EQ(std::pair(ZoomedHeight(height, true), ZoomedHeight(height, false)),
              std::pair(larger, smaller));
  }
}

}  // namespace
}  // namespace quorvex
