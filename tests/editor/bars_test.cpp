#include <gtest/gtest.h>

#include "core/text/chars.h"
#include "dictionary/dix_doc.h"
#include "editor/bars/ruler_drag.h"
#include "editor/bars/steno_lines.h"
#include "editor/keyboard.h"
#include "editor/table_steps.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

/// The numbers of the strokes, with "*" behind marked ones.
std::string Shown(const std::vector<StrokeLine>& lines) {
  std::string text;
  for (const StrokeLine& line : lines) {
    text += std::to_string(line.unit.milliseconds) + (line.marked ? "* " : " ");
  }
  return text;
}

TEST(StenoLines, ShowTheStrokesAroundTheCursorAndTheBlock) {
  Desk desk;
  Keyboard keyboard("<1>a <1>b <1>c\n<1>d <2>e|ff <1>g\n<1>h <1>i <3>j");
  EXPECT_EQ(Shown(GatherStrokeLines(keyboard.edit, 7)), "2 3 4 5* 6* 7 8 ");
  keyboard.Mark("c", "d ");
  EXPECT_EQ(Shown(GatherStrokeLines(keyboard.edit, 5)), "1 2 3* 4* 5 ");
}

TEST(StenoLines, TheEndOfTheNotesStandsLow) {
  Desk desk;
  Keyboard keyboard("<20>long <20>text <1>e|nd");
  const std::vector<StrokeLine> lines = GatherStrokeLines(keyboard.edit, 30);
  EXPECT_EQ(lines.size(), 25u);
  EXPECT_TRUE(lines.back().marked);
}

TEST(StenoLines, AnyStrokeLeadsToTheStartOfItsText) {
  Desk desk;
  Keyboard keyboard("<1>|a <2>bb <1>c\n<1>d <3>ee");
  std::u16string letters;
  for (const StrokeLine& line : GatherStrokeLines(keyboard.edit, 40)) {
    GoToStrokeLine(keyboard.edit, line);
    letters += ToLowerChar(keyboard.edit.cursor.GetChar());
  }
  EXPECT_EQ(letters, u"abbcdeee");
}

TEST(StenoLines, AConflictShowsItsChoicesAndItsComment) {
  Desk desk;
  TempFolder folder;
  CDixDoc main;
  ASSERT_TRUE(main.OnOpenDocument(folder / "main.dix"));
  const DixEntry strokes{.key = EncodeStenoText(kStandardLayout, "THR")};
  main.StoreEntry({.key = strokes.key, .text = "\\there\\their", .remarks = "mind"});
  CEngDoc document;
  EXPECT_EQ(GatherEntryLines(document, &main, strokes),
            (std::vector<EntryLine>{{"M:1-there"}, {"M:2-their"}, {"M:mind"}}));
}

TEST(RulerDrag, SnapsToColumnsAndLeavesRoomForText) {
  const PghFormatData format{
      .left = 288, .right = 8640, .indent = 144, .text = 1440, .tab_stops = {720, 1440, 2160}};
  const auto drag = [&](RulerMark mark, int twips, bool inside = true) {
    RulerDrag dragged(format, mark, {});
    dragged.TrackTo(twips, inside);
    PghFormatData result = format;
    dragged.WriteTo(result);
    return result;
  };
  using Stops = decltype(format.tab_stops);
  EXPECT_EQ(drag({RulerMark::kLeft}, 1000).left, 1008);
  EXPECT_EQ(drag({RulerMark::kLeft}, 1000).text, 1440);
  EXPECT_EQ(drag({RulerMark::kAllMargins}, -500).text, 1152);
  EXPECT_EQ(drag({RulerMark::kAllMargins}, -500).indent, 0);
  EXPECT_EQ(drag({RulerMark::kRight}, 0).right, 1584);
  EXPECT_EQ(drag({RulerMark::kText}, 99999).text, 8496);
  EXPECT_EQ(drag({RulerMark::kTab, 1}, 1440, false).tab_stops, (Stops{720, 2160}));
  EXPECT_EQ(drag({RulerMark::kTab, 0}, 2900).tab_stops, (Stops{1440, 2160, 2880}));
  EXPECT_EQ(drag({RulerMark::kTab, 3}, 700).tab_stops, format.tab_stops);
}

TEST(TableSteps, MarginsAndBoxLinesAreUndoneInTheirTurn) {
  Desk desk;
  Keyboard keyboard("|one");
  CEngDoc& document = keyboard.document();
  const TranscriptHeader before = document.header();
  PghFormatData format = before.formats[1];
  format.right -= kTwipsPerColumn;
  PageLayout layout = before.layout;
  layout.box_lines[0].thickness += 10;
  ChangeFormat(document, 1, format);
  ChangeBoxLines(document, layout);
  ChangeFormat(document, 1, format);  // a mere click on the ruler is no step

  keyboard.edit.Undo();
  EXPECT_EQ(document.header().layout, before.layout);
  EXPECT_EQ(document.header().formats[1], format);
  keyboard.edit.Undo();
  EXPECT_EQ(document.header(), before);
}

}  // namespace
}  // namespace quorvex
