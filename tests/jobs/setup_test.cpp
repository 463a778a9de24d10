#include "string_ids/setup.h"

#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "jobs/setup/setup_route.h"
#include "string_ids/settings.h"

namespace quorvex {
namespace {

using Answers = SetupAnswers;
using testing::ElementsAre;

const DocumentSettings& Usual() { return DefaultSettings().document; }
Measure Characters(int count) { return {count * 100, MeasureUnit::kSpaces}; }

Answers RandomAnswers(std::mt19937& random) {
  const auto within = [&random](int least, int most) {
    return std::uniform_int_distribution(least, most)(random);
  };
  const auto choose = [&]<class Choice>(Choice& choice, int count) {
    choice = static_cast<Choice>(within(0, count - 1));
  };
  Answers a = ReadSetupAnswers(Usual());
  a.pitch = Characters(within(9, 12));
  choose(a.paper, 3);
  a.top_margin = {within(30, 150)};
  a.bottom_margin = {within(0, 150)};
  a.left_margin = {within(50, 200)};
  a.line_number_distance = {within(20, 80)};
  a.lines_per_page = within(20, 28);
  choose(a.number_place, 6);
  a.number_from_top = {a.NumberIsAtTop() ? within(30, 100) : 0};
  if (!a.NumberIsAtTop()) a.number_from_bottom = {within(20, 100)};
  a.number_from_right = {a.NumberIsOnRight() ? within(20, 150) : 100};
  if (a.NumberIsOnLeft()) a.number_from_left = {within(20, 150)};
  choose(a.header, 3);
  choose(a.footer, 3);
  choose(a.header_is_numbered, 2);
  a.header_margin.hundredths = 100 * within(0, 3);
  a.footer_margin.hundredths = 100 * within(1, 3);
  a.footer_lines = {"Jones Reporting", "555-0100"};
  choose(a.stamps, 7);
  a.stamped_formats = {within(0, 5), within(6, 23)};
  choose(a.stamp_kind, 3);
  choose(a.clock_format, 6);
  choose(a.stamps_on_right, 2);
  a.stamp_from_left = {};
  (a.stamps_on_right ? a.stamp_from_right : a.stamp_from_left) = {within(10, 120)};
  a.box = {within(0, 2), within(0, 2), within(1, 2), within(0, 2), within(0, 2), within(0, 2)};
  a.box_thickness.hundredths = 25 * within(1, 8);
  a.right_margin = within(45, 60);
  choose(a.single_spaced, 2);
  choose(a.labels, 3);
  a.question_label = u"Ф:";
  choose(a.hanging, 2);
  for (Measure* length : {&a.symbol_indent, &a.continuation_indent, &a.speaker_indent,
                          &a.speaker_margin, &a.parenthetical_indent, &a.parenthetical_margin}) {
    *length = Characters(within(0, 15));
  }
  a.symbol_distance = Characters(within(1, 8));
  choose(a.speaker_by_line, 4);
  choose(a.question_by_line, 3);
  a.ApplyPresets();
  return a;
}

TEST(Setup, WhatWasAnsweredIsOfferedNextTimeAndChangesNothingThen) {
  std::mt19937 random(1);
  for (int round = 0; round < 2000; ++round) {
    Answers given = RandomAnswers(random);
    ASSERT_EQ(FindSetupProblem(given), 0) << round;
    const DocumentSettings first = WriteSetupAnswers(given, Usual());
    const Answers read = ReadSetupAnswers(first);
    // Line heights are whole twips, so the bottom margin grows by what the rounding leaves over.
    ASSERT_NEAR(read.bottom_margin.hundredths, given.bottom_margin.hundredths + 2, 3) << round;
    given.bottom_margin = read.bottom_margin;
    ASSERT_TRUE(read == given) << round;
    const DocumentSettings second = WriteSetupAnswers(read, first);
    ASSERT_TRUE(second.page_layout == first.page_layout) << round;
    ASSERT_TRUE(second.pgh_formats == first.pgh_formats) << round;
  }
}

TEST(Setup, FinishingAtOnceKeepsThePageAndAddsNoFooter) {
  DocumentSettings own = Usual();
  own.page_layout.page_number_format = "Page {P###}|{N##}";
  own.sq_by_template = "";
  const DocumentSettings kept = WriteSetupAnswers(ReadSetupAnswers(own), own);
  EXPECT_EQ(kept.page_layout.line_height, own.page_layout.line_height);
  EXPECT_EQ(kept.page_layout.lines_per_page, own.page_layout.lines_per_page);
  EXPECT_NEAR(kept.page_layout.page_number_column, own.page_layout.page_number_column, 8);
  EXPECT_EQ(kept.page_layout.page_number_format, own.page_layout.page_number_format);
  EXPECT_EQ(kept.page_layout.footer_text, "");
  for (std::size_t i = 0; i < own.page_layout.box_lines.size(); ++i) {
    EXPECT_NEAR(kept.page_layout.box_lines[i].y, own.page_layout.box_lines[i].y, 8) << i;
  }
  EXPECT_EQ(kept.sq_by_template, "");
}

TEST(Setup, ByLinesFollowTheLabelAndItsDistance) {
  Answers answers = ReadSetupAnswers(Usual());
  answers.labels = Answers::Labels::kPlain;
  answers.symbol_distance = {30};  // three characters
  answers.speaker_by_line = Answers::SpeakerByLine::kMixedCase;
  answers.question_by_line = Answers::QuestionByLine::kSpeakerFirst;
  const DocumentSettings settings = WriteSetupAnswers(answers, Usual());
  EXPECT_EQ(settings.sq_by_template, "Q   ({M) ");
  EXPECT_TRUE(settings.sq_by_use_q);
  EXPECT_EQ(settings.qs_by_template, "{C:  Q  ");
  EXPECT_EQ(settings.pgh_formats[kByLineQSFormat].indent,
            settings.pgh_formats[kSpeakerFormat].indent);
}

TEST(Setup, RefusesWhatLeavesNoPageOrNoLine) {
  const std::pair<void (*)(Answers&), int> cases[] = {
      {[](Answers& a) { a.pitch = {}; }, str::kSetupBadPitch},
      {[](Answers& a) { a.paper = Answers::Paper::kOther, a.page_length = {}; },
       str::kSetupBadPaper},
      {[](Answers& a) { a.lines_per_page = 0; }, str::kSetupNoLines},
      {[](Answers& a) { a.lines_per_page = 2'000'000'000; }, str::kSetupNoRoomForLines},
      {[](Answers& a) { a.bottom_margin = {999'999}; }, str::kSetupNoRoomForLines},
      {[](Answers& a) { a.left_margin = {800}; }, str::kSetupMarginTooLarge},
      {[](Answers& a) { a.number_from_top = {1200}; }, str::kSetupOffThePage},
      {[](Answers& a) { a.box_separation.hundredths = 1300; }, str::kSetupBadBoxLine},
      {[](Answers& a) { a.right_margin = 0; }, str::kSetupNoRoomForText},
      {[](Answers& a) { a.speaker_indent = Characters(60); }, str::kSetupNoRoomForText},
      {[](Answers& a) { a.pitch = Characters(8); }, str::kSetupTextTooWide},
      {[](Answers&) {}, 0},
  };
  for (const auto& [change, problem] : cases) {
    Answers answers = ReadSetupAnswers(Usual());
    change(answers);
    EXPECT_EQ(FindFinalSetupProblem(answers), problem);
  }
}

TEST(SetupRoute, FollowsTheAnswersAndComesBackToTheMenu) {
  Answers answers;
  SetupRoute route;
  const auto walk = [&] {
    std::vector<int> pages;
    for (int page = route.Next(str::kSetupTopicsPage, answers); page != str::kSetupTopicsPage;
         page = route.Next(page, answers)) {
      pages.push_back(page - str::kSetupWizard);
    }
    return pages;
  };
  EXPECT_THAT(walk(), ElementsAre(2, 3, 6, 7, 8));
  route.pitch_is_set = true;
  answers.number_place = Answers::Corner::kBottomCenter;
  EXPECT_THAT(walk(), ElementsAre(9, 11, 14, 15));
  answers.footer = Answers::Alignment::kLeft;
  answers.footer_lines = {"one", "two"};
  EXPECT_THAT(walk(), ElementsAre(16, 19, 20, 21, 21, 21));
  answers.stamps = Answers::Stamps::kFirstChosenLine;
  EXPECT_THAT(walk(), ElementsAre(22, 23, 24, 25, 26, 27, 29));
  EXPECT_THAT(walk(), ElementsAre(32, 33, 34, 35, 38, 39, 40, 41, 34, 42, 43, 44, 45, 34, 46, 47));
  EXPECT_EQ(route.Next(str::kSetupTopicsPage, answers), str::kSetupDonePage);

  EXPECT_EQ(route.Previous(str::kSetupNumberPlacePage), str::kSetupTopicsPage);
  EXPECT_EQ(route.section, 1);
}

}  // namespace
}  // namespace quorvex
