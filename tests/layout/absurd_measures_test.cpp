#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "layout/exports/text_export.h"
#include "layout/lay_out_page.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

/// Transcript files from elsewhere may hold any number. Whatever it is, the testimony must stay
/// readable.
TEST(AbsurdMeasures, LeaveSomethingToRead) {
  constexpr const char* kNames[] = {"linesperpage", "tpu",      "lineheight",    "pagewid",
                                    "pagelen",      "topmarg",  "hdrmarg",       "ftrmarg",
                                    "leftofs",      "linemarg", "pagerow",       "pagecol",
                                    "timemarg",     "qnummarg", "numberedheader"};
  for (const char* name : kNames) {
    for (const char* value : {"0", "-1", "-30000", "1000000000"}) {
      const std::string setting = std::string(name) + " = " + value;
      SCOPED_TRACE(setting);
      const auto document = MakeTranscript(
          setting + "\nH Header\nQ Did you see the car before it came to a stop?\nA Yes, I did.");
      const LayoutOptions options = PaperOptions(*document, {});
      CDocHandle at(*document);
      MoveTo(at, FindFirstPage(*document, options));
      const Page page = LayOutPage(at, options, FixedPitchMeasurer());
      EXPECT_LT(page.lines.size(), 200u);
      for (const PageLine& line : page.lines) {
        if (line.kind != LineKind::kText) continue;
        EXPECT_GT(line.height, 0);
        EXPECT_GE(line.top, 0);
        EXPECT_LT(line.bottom(), page.height);
        EXPECT_GE(page.height, 1440);
        for (const CTextUnit& unit : line.units) {
          EXPECT_GE(unit.x, 0);
          EXPECT_LT(unit.x, page.width);
          EXPECT_GT(unit.width, 0);
        }
      }
      const std::string text = WStringToStdString(ExportText(*document, {}).text);
      EXPECT_NE(text.find("Did you see the car before"), text.npos);
      EXPECT_NE(text.find("Yes, I did."), text.npos);
      EXPECT_EQ(std::count(text.begin(), text.end(), '\f'), 1);
    }
  }
}

TEST(AbsurdMeasures, LoseNoLine) {
  std::string script = "linesperpage = 1000";
  for (int i = 1; i <= 300; ++i) script += "\nT Line " + std::to_string(i);
  const auto document = MakeTranscript(script);
  const Page page =
      LayOutPage(CDocHandle(*document), PaperOptions(*document, {}), FixedPitchMeasurer());
  EXPECT_TRUE(page.document_end);
  EXPECT_GT(page.height, 300 * 520);
  EXPECT_NE(ExportText(*document, {}).text.find(u"300  Line 300\r\n"), std::u16string::npos);
}

TEST(AbsurdMeasures, KeepLongLabelsOnThePaper) {
  const std::string name = "THE CERTIFIED SPANISH COURT INTERPRETER, MR. DE LA VEGA";
  const auto document = MakeTranscript("format 1 tab0 = 8352\nlabel 1 " + name +
                                       " and all of his exhibits{TR:1}{P57}\nQ \nS " + name +
                                       "|  Objection sustained.");
  for (const LayoutOptions& options : {PaperOptions(*document, {}), ScreenOptions(*document, {})}) {
    const Page page = LayOutPage(CDocHandle(*document), options, FixedPitchMeasurer());
    for (const PageLine& line : page.lines) {
      for (const CTextUnit& unit : line.units) EXPECT_LT(unit.EndOfLetters(), page.width);
    }
  }
  // Plain text has no edge, and its letters can't be narrowed.
  const std::string text = WStringToStdString(ExportText(*document, {}).text);
  EXPECT_THAT(text, testing::HasSubstr(name + " and all of his exhibits 57"));
  EXPECT_THAT(text, testing::HasSubstr(name + ":"));
}

}  // namespace
}  // namespace quorvex
