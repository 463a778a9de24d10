// What the answers measure, and whether that makes a page.

#include <algorithm>
#include <cstdint>
#include <limits>

#include "document/pages/page_number_format.h"
#include "jobs/setup/setup_codes.h"
#include "string_ids/setup.h"

namespace quorvex {
namespace {

using namespace setup;

constexpr int kMostLines = 500;
constexpr int kLowestLine = 60;
constexpr int kHighestLine = 2 * kInch;
constexpr int kNarrowestCharacter = 20;
constexpr int kLongestPage = 22 * kInch;
constexpr int kThickestBoxLine = 240;
constexpr int kMostColumns = std::numeric_limits<std::int16_t>::max() / kTwipsPerColumn;

bool IsWithin(int value, int least, int most) { return value >= least && value <= most; }

/// The height of a line in twips; 0 when the margins leave nothing.
int FindLineHeight(const SetupAnswers& answers, const MeasureScale& scale) {
  std::int64_t room = answers.page_length.ToTwips(scale);
  std::int64_t line_hundredths = std::int64_t{CountLineSteps(answers)} * kWhole;
  for (const Measure& margin :
       {answers.top_margin, answers.header_margin, answers.footer_margin, answers.bottom_margin}) {
    if (margin.unit == MeasureUnit::kLines) {
      line_hundredths += margin.hundredths;
    } else {
      room -= margin.ToTwips(scale);
    }
  }
  return static_cast<int>(std::clamp<std::int64_t>(
      room * kWhole / std::max<std::int64_t>(line_hundredths, 1), 0, kHighestLine));
}

bool HasPaper(const SetupAnswers& answers, const MeasureScale& scale) {
  // The height of a line follows from the page's size, so that can't be told in lines.
  return std::ranges::all_of(std::array{answers.page_length, answers.page_width},
                             [&scale](const Measure& side) {
                               return side.unit != MeasureUnit::kLines &&
                                      IsWithin(side.ToTwips(scale), kInch, kLongestPage);
                             });
}

bool AreAtMost(std::initializer_list<Measure> lengths, int twips, const MeasureScale& scale) {
  return std::ranges::all_of(lengths,
                             [&](const Measure& length) { return length.ToTwips(scale) <= twips; });
}

bool AreOnPage(const SetupAnswers& answers, const MeasureScale& scale) {
  const Measure row =
      answers.NumberIsAtTop() ? answers.number_from_top : answers.number_from_bottom;
  const Measure column = answers.NumberIsOnRight()  ? answers.number_from_right
                         : answers.NumberIsOnLeft() ? answers.number_from_left
                                                    : Measure();
  const Measure stamp =
      answers.stamps_on_right ? answers.stamp_from_right : answers.stamp_from_left;
  return AreAtMost({row}, answers.page_length.ToTwips(scale), scale) &&
         AreAtMost({column, stamp}, answers.page_width.ToTwips(scale), scale);
}

bool HasRoomForText(const SetupAnswers& answers, const MeasureScale& scale) {
  const auto columns = [&scale](const Measure& length) { return ToColumns(length, scale); };
  const int text = columns(answers.symbol_indent) + columns(answers.symbol_distance);
  const int deepest =
      std::max({text, (answers.hanging ? text : 0) + columns(answers.continuation_indent),
                columns(answers.speaker_indent), columns(answers.speaker_margin),
                columns(answers.parenthetical_indent), columns(answers.parenthetical_margin)});
  return answers.right_margin > deepest;
}

}  // namespace

bool SetupAnswers::NumberIsAtTop() const {
  using enum Corner;
  return number_place == kTopRight || number_place == kTopLeft || number_place == kTopCenter;
}

bool SetupAnswers::NumberIsOnRight() const {
  return number_place == Corner::kTopRight || number_place == Corner::kBottomRight;
}

bool SetupAnswers::NumberIsOnLeft() const {
  return number_place == Corner::kTopLeft || number_place == Corner::kBottomLeft;
}

void SetupAnswers::ApplyPresets() {
  if (paper != Paper::kOther) {
    page_width = kPapers[static_cast<std::size_t>(paper)].width;
    page_length = kPapers[static_cast<std::size_t>(paper)].length;
  }
  if (labels != Labels::kOther) {
    question_label = labels == Labels::kPlain ? u"Q" : u"Q.";
    answer_label = labels == Labels::kPlain ? u"A" : u"A.";
  }
}

int setup::GetNumberWidth(const PageLayout& layout) {
  const std::string& formats = layout.page_number_format;
  const std::string number = FormatPageNumber(PagePosition(), formats.substr(0, formats.find('|')));
  return static_cast<int>(number.size()) * layout.twips_per_unit;
}

int setup::GetCenteredNumberColumn(const PageLayout& layout) {
  return layout.left_offset + (layout.page_width - layout.left_offset) / 2;
}

int setup::CountLineSteps(const SetupAnswers& answers) {
  const int lines = std::clamp(answers.lines_per_page, 0, kMostLines) + answers.header_is_numbered;
  return answers.single_spaced ? lines : 2 * lines;
}

MeasureScale GetSetupScale(SetupAnswers answers) {
  answers.ApplyPresets();
  MeasureScale scale;
  scale.character_width = kPitchTimesWidth / std::max(answers.pitch.hundredths, 1);
  scale.line_height = FindLineHeight(answers, scale);
  return scale;
}

int ToColumns(const Measure& length, const MeasureScale& scale) {
  const int width = std::max(scale.character_width, 1);
  return (length.ToTwips(scale) + width / 2) / width;
}

int FindSetupProblem(SetupAnswers answers) {
  answers.ApplyPresets();
  const MeasureScale scale = GetSetupScale(answers);
  if (!IsWithin(scale.character_width, kNarrowestCharacter, kInch)) return str::kSetupBadPitch;
  if (!HasPaper(answers, scale)) return str::kSetupBadPaper;
  if (answers.lines_per_page < 1) return str::kSetupNoLines;
  if (scale.line_height < kLowestLine || answers.lines_per_page > kMostLines) {
    return str::kSetupNoRoomForLines;
  }
  if (!AreAtMost({answers.top_margin, answers.header_margin, answers.footer_margin},
                 answers.page_length.ToTwips(scale) / 2, scale) ||
      !AreAtMost({answers.left_margin, answers.line_number_distance},
                 answers.page_width.ToTwips(scale) / 2, scale)) {
    return str::kSetupMarginTooLarge;
  }
  if (!AreOnPage(answers, scale)) return str::kSetupOffThePage;
  if (!AreAtMost({answers.box_thickness, answers.box_separation}, kThickestBoxLine, scale)) {
    return str::kSetupBadBoxLine;
  }
  if (answers.right_margin > kMostColumns) return str::kSetupTextTooWide;
  return HasRoomForText(answers, scale) ? 0 : str::kSetupNoRoomForText;
}

int FindFinalSetupProblem(SetupAnswers answers) {
  if (const int problem = FindSetupProblem(answers)) return problem;
  answers.ApplyPresets();
  const MeasureScale scale = GetSetupScale(answers);
  const int right = answers.left_margin.ToTwips(scale) +
                    answers.line_number_distance.ToTwips(scale) +
                    answers.right_margin * scale.character_width;
  return right > answers.page_width.ToTwips(scale) ? str::kSetupTextTooWide : 0;
}

}  // namespace quorvex
