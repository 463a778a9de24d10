#include "settings/values/text_box.h"

#include <random>

#include <gtest/gtest.h>

#include "layout/lay_out_page.h"
#include "layout/scripted_transcript.h"
#include "settings/user_settings.h"
#include "settings/values/box_places.h"
#include "settings/values/page_measures.h"

namespace quorvex {
namespace {

/// How far letters of twelve points reach above and below their base line, and how far that line is
/// from the top of its row.
constexpr int kAbove = 165, kBelow = 50, kLineInRow = 200;

std::unique_ptr<CEngDoc> MakePages(int header_lines, int footer_lines) {
  std::string script;
  for (int i = 0; i < header_lines; ++i) script += "H (gjpqy)\n";
  for (int i = 0; i < 60; ++i) script += "Q Did you (gjpqy)?\n";
  auto document = MakeTranscript(script);
  std::string& footer = document->EditHeader().layout.footer_text;
  for (int i = 0; i < footer_lines; ++i) footer += i == 0 ? "Jones" : "\r\n(gjpqy)";
  return document;
}

/// The text of the first line that a rule of the box strikes through, or "" if there is none.
std::string FindStruckLine(CEngDoc& document) {
  const Page page =
      LayOutPage(CDocHandle(document), PaperOptions(document, {}), FixedPitchMeasurer());
  for (const PageRule& rule : page.rules) {
    if (rule.area.height > rule.area.width) continue;
    const auto strikes = [&](int baseline) {
      return rule.area.bottom() > baseline - kAbove && rule.area.top < baseline + kBelow;
    };
    for (const PageLine& line : page.lines) {
      if (strikes(line.bottom())) {
        return "rule at " + std::to_string(rule.area.top) + ", line at " +
               std::to_string(line.bottom());
      }
    }
    if (strikes(document.header().layout.page_number_row + kLineInRow)) return "the page number";
  }
  return page.rules.empty() ? "no box" : "";
}

TEST(TextBox, StrikesThroughNoLine) {
  std::mt19937 random(10);
  const auto within = [&random](int least, int most) {
    return std::uniform_int_distribution(least, most)(random);
  };
  for (int round = 0; round < 2000; ++round) {
    const int headers = within(0, 2), footers = within(0, 2);
    const auto document = MakePages(headers, footers);
    PageLayout& layout = document->EditHeader().layout;
    layout.military = within(0, 4) == 0;
    SetNumberedLines(layout, layout.military ? within(30, 45) : within(15, 25));
    layout.top_margin = within(300, 700);
    layout.header_margin = within(0, 600);
    layout.footer_margin = within(0, 600);
    TextBoxLines lines{.top = 1, .bottom = 1, .left = 1, .right = 1};
    // The rules between header, text and footer only fit if there is one header line, or none and a
    // margin that is wide enough.
    lines.header = headers == 1 || (headers == 0 && layout.header_margin > 250);
    lines.footer = headers == 0 || (headers == 1 && layout.footer_margin > 250);
    SplitTextToLines(layout, document->header().formats, lines);
    ASSERT_EQ(FindStruckLine(*document), "") << round;

    // After a change of the layout's measures, the moved box must be where a new one would be
    // drawn.
    PageLayout moved = layout;
    moved.top_margin += 100;
    SetNumberedLines(moved, GetNumberedLines(layout) - 3);
    PageLayout anew = moved;
    MoveBoxAlong(moved, layout, document->header().formats);
    SplitTextToLines(anew, document->header().formats, lines);
    ASSERT_EQ(moved, anew) << round;
  }
}

TEST(TextBox, OfANewUserFitsEveryPage) {
  for (int headers = 0; headers <= 2; ++headers) {
    for (int footers = 0; footers <= 2; ++footers) {
      const auto document = MakePages(headers, footers);
      document->EditHeader().layout.box_lines = DefaultSettings().document.page_layout.box_lines;
      EXPECT_EQ(FindStruckLine(*document), "") << headers << " and " << footers;
    }
  }
}

TEST(TextBox, WhatSomebodyHasDrawnStays) {
  const DocumentSettings& settings = DefaultSettings().document;
  PageLayout layout = settings.page_layout;
  layout.box_lines = {};
  layout.box_lines[0] = {2000, 900, 9000, 10, 1, 1};
  PageLayout moved = layout;
  SetNumberedLines(moved, 28);
  const PageLayout expected = moved;
  MoveBoxAlong(moved, layout, settings.pgh_formats);
  EXPECT_EQ(moved, expected);
}

}  // namespace
}  // namespace quorvex
