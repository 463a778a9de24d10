#include "windows/layout/page_painter.h"

#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>
#include <array>
#include <cstdio>
#include <fstream>

#include <gmock/gmock.h>

#include "layout/exports/text_export.h"
#include "layout/lay_out_page.h"
#include "layout/pages/page_places.h"
#include "layout/scripted_transcript.h"
#include "support/temp_folder.h"
#include "windows/layout/watermark.h"

namespace quorvex {
namespace {

constexpr const char* kScript =
    "redact = 1\n"
    "H JONES v. SMITH\n"
    "S THE COURT|You may proceed, counsel, whenever you are ready to do so.\n"
    "Q Who was with you?\n"
    "A My neighbor, [redact]Margaret Hill[txt], was there.";

/// The number of dots in an area that aren't white. The area is in twips.
int CountInk(const QImage& image, const PageRect& area) {
  const double scale = image.width() / 12240.0;
  int dots = 0;
  for (int y = static_cast<int>(area.top * scale); y < area.bottom() * scale; ++y) {
    for (int x = static_cast<int>(area.left * scale); x < area.right() * scale; ++x) {
      dots += qGray(image.pixel(x, y)) < 250;
    }
  }
  return dots;
}

TEST(PagePainter, DrawsEveryLetterInItsColumn) {
  const auto document = MakeTranscript(kScript);
  const PageFonts fonts(document->header().fonts);
  const Page page = LayOutPage(CDocHandle(*document), PaperOptions(*document, {}), fonts);
  QImage image(1224, 1584, QImage::Format_RGB32);
  image.fill(Qt::white);
  {
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(0.1, 0.1);
    PagePainter(fonts).PaintPaper(painter, page);
  }
  for (const PageLine& line : page.lines) {
    if (line.units.empty()) continue;
    for (const CTextUnit& unit : line.units) {
      if (unit.concealed) continue;
      EXPECT_EQ(unit.advance, 144);
      for (std::size_t i = 0; i < unit.text.size(); ++i) {
        const PageRect letter{unit.PlaceOf(i) + 20, unit.y - 180, 104, 220};
        EXPECT_EQ(CountInk(image, letter) > 0, unit.text[i] != u' ') << i << " at " << unit.x;
      }
    }
    // There must be no ink outside the columns of text.
    EXPECT_EQ(CountInk(image, {0, line.bottom() - 200, 1440, 240}), 0);
    EXPECT_EQ(CountInk(image, {10'950, line.bottom() - 200, 1290, 240}), 0);
  }
}

TEST(Watermark, StaysOnThePaperHoweverLongItIs) {
  PrintSettings settings = PrintSettings::OfNewUser();
  settings.draft_mode = 1;
  settings.wm_repeat = 0;
  settings.wm_y_pos = 100;
  const auto ends_in = [&settings](const char16_t* text, const PageRect& area) {
    QImage image(1224, 1584, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.scale(0.1, 0.1);
    settings.wm_text = text;
    PaintWatermark(painter, settings, {12240, 15840});
    return CountInk(image, area) > 0;
  };
  for (const int angle : {45, 0}) {
    settings.wm_angle = angle;
    const PageRect edge{12140, 0, 100, 15840};
    EXPECT_FALSE(ends_in(u"DRAFT", edge)) << angle;
    EXPECT_FALSE(ends_in(u"NOT YET CERTIFIED COPY", edge)) << angle;
    EXPECT_TRUE(ends_in(u"NOT YET CERTIFIED COPY", {11000, 0, 1140, 15840})) << angle;
  }
}

TEST(PagePainter, WritesPdfsWithTheSameLinesAndNothingRedacted) {
  const auto document = MakeTranscript(kScript);
  const PageFonts fonts(document->header().fonts);
  const Page page = LayOutPage(CDocHandle(*document), PaperOptions(*document, {}), fonts);
  const TempFolder folder;
  const std::string file = (folder / "page.pdf").string();
  {
    QPdfWriter writer(QString::fromStdString(file));
    writer.setResolution(1440);
    writer.setPageSize(QPageSize(QPageSize::Letter));
    writer.setPageMargins({});
    QPainter painter(&writer);
    PagePainter(fonts).PaintPaper(painter, page);
  }
  ASSERT_EQ(std::system(("pdftotext -layout " + file).c_str()), 0);
  std::ifstream input(folder / "page.txt");
  std::vector<std::string> rows;
  for (std::string row; std::getline(input, row);) {
    std::string words;
    for (const char c : row) {
      if (c != ' ' || (!words.empty() && words.back() != ' ')) words += c;
    }
    if (!words.empty()) rows.push_back(words);
  }
  ASSERT_GT(rows.size(), 7u);
  rows.resize(7);
  EXPECT_THAT(rows,
              testing::ElementsAre("1", "JONES v. SMITH", "1 THE COURT: You may proceed, counsel,",
                                   "2 whenever you are ready to do so.", "3 Q Who was with you?",
                                   "4 A My neighbor, *************, was there.", "5"));
}

TEST(PagePainter, MeasuresProportionalFontsOnce) {
  const auto document = MakeTranscript(
      "font Liberation Sans/-16/400\n"
      "format 0 font = 1\n"
      "T iii WWW");
  const PageFonts fonts(document->header().fonts);
  const std::vector<Page> pages =
      LayOutScreen(CDocHandle(*document), 9000, ScreenOptions(*document, {}), fonts);
  const CTextUnit& unit = pages[0].lines[0].units.back();
  ASSERT_EQ(unit.advance, 0);
  EXPECT_LT(unit.PlaceOf(3) - unit.PlaceOf(0), unit.PlaceOf(7) - unit.PlaceOf(4));
  const auto caret = CaretAt(pages, {1, 5}, {});
  ASSERT_TRUE(caret);
  EXPECT_EQ(caret->area.left, unit.PlaceOf(4));
}

TEST(PageFonts, KeepBoldTextBoldInTheEditingFont) {
  ColorScheme scheme;
  scheme.dsp_font = FontFromText("Liberation Sans/-16/0");
  const PageFonts fonts({FontFromText("Courier New/-16/0"), FontFromText("Courier New/-16/700")},
                        scheme);
  CTextUnit unit;
  unit.text = u"Objection";
  const int plain = fonts.Measure(unit).back();
  unit.font = 1;
  EXPECT_GT(fonts.Measure(unit).back(), plain);
}

}  // namespace
}  // namespace quorvex
