#include <gtest/gtest.h>

#include "editor/job/job_variables.h"
#include "editor/keyboard.h"
#include "editor/page_box/box_style.h"
#include "editor/page_box/measure.h"
#include "editor/paragraphs/index_item.h"
#include "editor/paragraphs/label_draft.h"
#include "editor/paragraphs/tab_stops.h"

namespace quorvex {
namespace {

using Labels = std::vector<std::u16string>;

TEST(TabStops, AFullFormatDropsItsLast) {
  PghFormatData format;
  for (int column = 32; column > 0; column -= 2) EXPECT_EQ(AddTabStop(format, column), 0);
  const PghFormatData full = format;
  for (const int column : {0, 4, 33}) AddTabStop(format, column);
  EXPECT_EQ(format, full);
  EXPECT_EQ(AddTabStop(format, 3), 1);
  EXPECT_EQ(format.tab_stops.back(), 30 * kTwipsPerColumn);
  RemoveTabStop(format, 0);
  EXPECT_EQ(format.tab_stops.front(), 3 * kTwipsPerColumn);
  EXPECT_EQ(format.tab_stops.back(), 0);
}

TEST(LabelDraft, FormatsKeepTheirLabelsWhenOneIsDeleted) {
  Labels labels{u"", u"old", u"Q.", u"A."};
  std::vector<PghFormatData> formats{{.label = 0}, {.label = 3}};
  LabelDraft draft(labels);
  EXPECT_EQ(draft.FindFormatWith(3, formats), &formats[1]);
  draft.Delete(1);
  EXPECT_EQ(draft.Apply(1, labels, &formats), 1);
  EXPECT_EQ(labels[formats[1].label], u"A.");
}

TEST(LabelDraft, ASpeakerWhoCameMeanwhileKeepsHerNumber) {
  Labels labels{u"", u"Q."};
  LabelDraft draft(labels);
  const int row = draft.Add(u"a\tb");
  labels.push_back(u"MS. KIM");
  EXPECT_EQ(draft.Apply(row, labels), 3);
  EXPECT_EQ(labels, (Labels{u"", u"Q.", u"MS. KIM", u"a b"}));
}

TEST(Measure, IsReadConvertedAndSpun) {
  struct {
    const char* typed;
    MeasureUnit to;
    const char* shown;
  } cases[] = {{"1", MeasureUnit::kCentimeters, "2.53"}, {"1.00", MeasureUnit::kLines, "6.00"},
               {".5", MeasureUnit::kPoints, "36.00"},    {"1,259", MeasureUnit::kInches, "1.25"},
               {"1.06", MeasureUnit::kSpaces, "11.00"},  {"x", MeasureUnit::kInches, "0.00"}};
  for (const auto& c : cases) {
    Measure measure;
    measure.SetText(c.typed);
    measure.ConvertTo(c.to, {});
    EXPECT_EQ(measure.ToText(), c.shown) << c.typed;
  }
  Measure small{5};
  small.Spin(Measure::Step::kCoarse, false);
  EXPECT_EQ(small.hundredths, 0);
}

TEST(BoxStyle, ALineSnapsToWhatIsNear) {
  PageLayout layout;
  layout.box_lines[0] = {.x = 1100, .y = 700, .length = 5000, .orientation = 1};
  layout.box_lines[1] = {.x = 1000, .y = 500, .length = 5010, .orientation = 2};
  SnapBoxLine(layout, 0);
  EXPECT_EQ(layout.box_lines[0], (BoxLine{.x = 1000, .y = 700, .length = 5000, .orientation = 1}));
}

TEST(JobVariables, AreLinesInAnyScript) {
  Desk desk;
  CEngDoc document;
  document.SetUserData(u"OLD", u"gone");
  EXPECT_EQ(SetJobVariablesText(document, u"b=1\nno variable\n\nb=2\nCASE=1=2\na=Ωμέγα"),
            u"\nno variable");
  EXPECT_EQ(GetJobVariablesText(document), u"CASE=1=2\na=Ωμέγα\nb=2\n");
}

TEST(IndexItem, IsWrittenChangedAndUndone) {
  Desk desk;
  Keyboard keyboard("One\nTw|o");
  IndexItem item{u"Exhibits", u"7", u"Index1", u"a\nmap", {}, true};
  item.location = LocationColumn{u", ", LocationColumn::Tab::kRight, 5}.ToCodes();
  WriteIndexItem(keyboard.edit, keyboard.edit.cursor, item);
  EXPECT_EQ(keyboard.edit.cursor.GetParagraphText(), u"Two") << "typing goes on there";
  keyboard.edit.cursor.StepParagraph(false);
  const std::u16string text = keyboard.edit.cursor.GetParagraphText();
  EXPECT_EQ(text, u"Exhibits|7|+Index1|a map|{S, }{TR:5}{P}");

  IndexItem again;
  again.Read(text);
  WriteIndexItem(keyboard.edit, keyboard.edit.cursor, again);
  EXPECT_EQ(keyboard.edit.cursor.GetParagraphText(), text);
  EXPECT_EQ(keyboard.document().GetParagraphCount(), 3);
  keyboard.edit.Undo();
  keyboard.edit.Undo();
  EXPECT_EQ(keyboard.document().GetParagraphCount(), 2);
}

}  // namespace
}  // namespace quorvex
