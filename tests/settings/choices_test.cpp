#include <algorithm>

#include <gtest/gtest.h>

#include "settings/user_settings.h"
#include "settings/values/display_choices.h"
#include "settings/values/input_choices.h"
#include "settings/values/page_measures.h"
#include "string_ids/settings_pages.h"
#include "string_ids/writers.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

using enum LengthUnit;

TEST(PageMeasures, AreReadAndShownInUnits) {
  const std::pair<const char*, int> typed[] = {{"0.5", 720},  {"2", 2880},  {"1.23456", 1776},
                                               {"-.5", -720}, {"0,5", 720}, {"", 0},
                                               {"999", 32767}};
  for (const auto& [text, twips] : typed) EXPECT_EQ(UnitTextToTwips(text, kInches), twips) << text;
  EXPECT_EQ(TwipsToUnitText(1440, kInches), "1.000");
  EXPECT_EQ(TwipsToUnitText(500, kCentimeters), ".881");
  // The size of an A4 sheet in points.
  EXPECT_EQ(UnitTextToTwips("29.7", kCentimeters) / 20, 841);
  EXPECT_EQ(UnitTextToTwips("21", kCentimeters) / 20, 595);
  EXPECT_EQ(TwipsToUnitText(-8, kInches), "-.005");
}

TEST(PageMeasures, AreRaisedOrCut) {
  PageLayout layout;
  SetMeasure(layout, PageMeasure::kPageLength, 1000);
  SetMeasure(layout, PageMeasure::kLineHeight, 0);
  SetMeasure(layout, PageMeasure::kTopMargin, -100);
  EXPECT_EQ(std::tuple(layout.page_length, layout.line_height, layout.top_margin),
            std::tuple(1440, 1, -100));

  layout.lines_per_page = 51;
  SetNumberedLines(layout, 25);
  EXPECT_EQ(layout.lines_per_page, 51) << "the half line stays until the number changes";
  SetNumberedLines(layout, 26);
  EXPECT_EQ(layout.lines_per_page, 52);

  SetFooterText(layout, "a\n" + std::string(235, 'x') + "\nlost");
  EXPECT_EQ(layout.footer_text, "a\r\n" + std::string(235, 'x')) << "no half line end";
}

TEST(MainFont, TakesItsVariantsAlong) {
  std::vector fonts = {FontFromText("Courier New/-17/400"), FontFromText("Courier New/-17/700"),
                       FontFromText("Courier New/-12/400")};
  ChangeMainFont(fonts, FontFromText("Arial/-20/400"));
  EXPECT_EQ(fonts, (std::vector{FontFromText("Arial/-20/400"), FontFromText("Arial/-20/700"),
                                FontFromText("Courier New/-12/400")}));
}

TEST(Zoom, OutNeverReachesNothing) {
  for (const auto& [before, after] : {std::pair{15, 5}, {10, 10}, {8, 8}}) {
    ColorScheme scheme{.zoom = before, .zoom_type = 2};
    ZoomSchemeOut(scheme);
    EXPECT_EQ(std::pair(scheme.zoom, scheme.zoom_type), std::pair(after, 0));
  }
}

TEST(PortNumber, IsAskedForUntilItIsOne) {
  ScriptedPrompts prompts;
  prompts.Enter(str::kPortNumber, {"70000", "4o00", " 4000 ", std::nullopt});
  std::string port = "23";
  EXPECT_TRUE(AskForPortNumber(port));
  EXPECT_FALSE(AskForPortNumber(port));
  EXPECT_EQ(port, "4000");
  EXPECT_EQ(std::ranges::count(prompts.Asked(), str::kNoPortNumber), 2);
}

}  // namespace
}  // namespace quorvex
