#include "layout/pages/page_places.h"

#include <gmock/gmock.h>

#include "layout/lay_out_page.h"
#include "layout/pages/box_lines.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

class PagePlaces : public testing::Test {
 protected:
  void Show(std::string_view script, int top_line = 0) {
    document = MakeTranscript(script);
    CDocHandle top(*document);
    top.GoToAbsLine(top_line);
    pages = LayOutScreen(top, 100'000, ScreenOptions(*document, {}), FixedPitchMeasurer());
  }

  CDocHandle At(int paragraph, int index) {
    return CDocHandle(*document, *document->GetParagraphById(paragraph), index);
  }

  std::vector<int> BlockWidths(CDocHandle start, CDocHandle end) {
    std::vector<int> widths;
    for (const PageRect& area : BlockAreas(pages, start, end)) widths.push_back(area.width);
    return widths;
  }

  std::unique_ptr<CEngDoc> document;
  std::vector<Page> pages;
};

TEST_F(PagePlaces, AClickGoesWhereTheCaretIsSeen) {
  Show(
      "linesperpage = 4\n"
      "S THE COURT|One line that is so long that it has to go on in another one, and then\tin a "
      "third one after that.\n"
      "Q [un]TPHAOU[txt] text\n"
      "T \n"
      "T last",
      1);
  for (const CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next()) {
    for (int i = 0; i <= at->GetTextLength(); ++i) {
      if (!at->text().IsTextAt(i) || (at->GetId() == 1 && i < 40)) continue;
      SCOPED_TRACE(testing::Message() << at->GetId() << ':' << i);
      const TextPosition position{at->GetId(), i};
      const auto caret = CaretAt(pages, position, {20, 0});
      ASSERT_TRUE(caret);
      EXPECT_EQ(HitTest(pages, caret->area.left + 5, caret->area.top + 5), position);
    }
  }
}

TEST_F(PagePlaces, TextStandsAtItsTab) {
  constexpr int kStop = 30;
  const struct {
    char16_t tab;
    const char16_t* text;
    int column;
  } cases[] = {
      {kTab, u"here", kStop},          {kCenterTab, u"here", kStop - 2},
      {kRightTab, u"here", kStop - 4}, {kNunTab, u"12.50", kStop - 2},
      {kNunTab, u"12", kStop - 2},     {kRightTab, u"longer than all the room that there is", 2}};
  for (const auto& c : cases) {
    SCOPED_TRACE(static_cast<int>(c.tab));
    Show("T a");
    for (PghFormatData& format : document->EditHeader().formats) {
      format.tab_stops = {kStop * kTwipsPerColumn};
    }
    document->GetFirstParagraph().SetText(std::u16string(u"a") + c.tab + c.text);
    pages = LayOutScreen(CDocHandle(*document), 100'000, ScreenOptions(*document, {}),
                         FixedPitchMeasurer());
    const auto left = [&](int index) { return CaretAt(pages, {1, index}, {20, 0})->area.left; };
    EXPECT_EQ((left(2) - left(0)) / kTwipsPerColumn, c.column);
    EXPECT_EQ(CDocHandle(*document).CountLines(), 1);
  }
}

TEST_F(PagePlaces, LabelsArePlacesOfTheirOwn) {
  Show("Q Yes?\nT No label");
  const auto caret = CaretAt(pages, {1, -1}, {20, 0});
  ASSERT_TRUE(caret);
  EXPECT_EQ(caret->area, (PageRect{2880, 1065, 144, 260}));  // the letter Q
  EXPECT_EQ(HitTest(pages, 2900, 1100), (TextPosition{1, -1}));
  EXPECT_EQ(HitTest(pages, 99'000, 1100),
            (TextPosition{1, document->GetFirstParagraph().GetTextLength()}));
  EXPECT_EQ(HitTest(pages, 3000, 300), std::nullopt);   // above the text
  EXPECT_EQ(HitTest(pages, 3000, 9000), std::nullopt);  // an empty line
}

TEST_F(PagePlaces, BlocksCoverTheirText) {
  Show(
      "T 12345678901234567890 2345678901234567890 234567890123456789 wrapped\n"
      "T \n"
      "T last");
  const auto text = [&](int paragraph, int character) { return At(paragraph, character + 1); };
  EXPECT_THAT(BlockWidths(text(1, 2), text(1, 5)), testing::ElementsAre(3 * 144));
  EXPECT_THAT(BlockWidths(text(1, 58), text(1, 61)), testing::ElementsAre(2 * 144, 144));
  EXPECT_THAT(BlockWidths(text(1, 64), text(3, 2)), testing::ElementsAre(3 * 144, 30, 2 * 144));
  EXPECT_THAT(BlockWidths(text(3, 4), text(3, 4)), testing::ElementsAre(30));
  EXPECT_THAT(BlockWidths(text(3, 1), text(3, 1)), testing::IsEmpty());
  EXPECT_THAT(BlockWidths(At(3, -1), text(3, 4)), testing::ElementsAre(4 * 144));
}

TEST(BoxLines, MoveTogetherWhereTheyMeet) {
  PageLayout layout;
  layout.box_lines[0] = {100, 100, 1000, 15, 1, 1, 0, 0};   // the top edge
  layout.box_lines[1] = {100, 100, 2000, 15, 2, 1, 0, 0};   // the left edge
  layout.box_lines[2] = {1100, 100, 2000, 15, 2, 1, 0, 0};  // the right edge
  layout.box_lines[3] = {100, 2100, 1000, 15, 1, 1, 0, 1};  // the bottom edge, which floats
  PageLayout dragged = layout;
  DragBoxLine(dragged, {0, true}, 50, 20);  // the upper right corner
  EXPECT_EQ(dragged.box_lines[0], (BoxLine{100, 120, 1050, 15, 1, 1, 0, 0}));
  EXPECT_EQ(dragged.box_lines[1], (BoxLine{100, 120, 1980, 15, 2, 1, 0, 0}));
  EXPECT_EQ(dragged.box_lines[2], (BoxLine{1150, 120, 1980, 15, 2, 1, 0, 0}));
  EXPECT_EQ(dragged.box_lines[3], layout.box_lines[3]);
  DragBoxLine(layout, {3, false}, 10, 10);
  EXPECT_EQ(layout.box_lines[3], (BoxLine{110, 2110, 990, 15, 1, 1, 0, 1}));
  EXPECT_EQ(layout.box_lines[0].x, 100);
}

}  // namespace
}  // namespace quorvex
