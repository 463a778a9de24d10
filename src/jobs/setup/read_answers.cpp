// The settings of a user become the first answers of the document setup.

#include <algorithm>
#include <cstdint>

#include "core/resources.h"
#include "core/text/strings.h"
#include "jobs/setup/setup_codes.h"
#include "settings/values/box_places.h"
#include "settings/values/page_measures.h"
#include "string_ids/setup.h"

namespace quorvex {
namespace {

using namespace setup;
using Answers = SetupAnswers;

constexpr int kPoint = 20;

/// A length in this unit, rounded to the nearest hundredth, so that what was typed comes back.
Measure InUnit(int twips, int twips_per_unit, MeasureUnit unit) {
  const std::int64_t per_unit = std::max(twips_per_unit, 1);
  return {static_cast<int>((std::int64_t{std::max(twips, 0)} * kWhole + per_unit / 2) / per_unit),
          unit};
}
Measure Inches(int twips) { return InUnit(twips, kInch, MeasureUnit::kInches); }
Measure Centimeters(int twips) {
  return InUnit(twips, kTwipsPerCentimeter, MeasureUnit::kCentimeters);
}
Measure Points(int twips) { return InUnit(twips, kPoint, MeasureUnit::kPoints); }
Measure Characters(int columns) { return {std::max(columns, 0) * kWhole, MeasureUnit::kSpaces}; }

/// The characters an inch that make this width. A whole number that gives the same width is meant:
/// widths are whole twips, so eleven characters an inch would come back as 11.07.
Measure PitchOf(int width) {
  const int exact = kPitchTimesWidth / width;
  const int whole = exact / kWhole * kWhole;
  return {whole > 0 && kPitchTimesWidth / whole == width ? whole : exact, MeasureUnit::kSpaces};
}

template <class Choice, class Codes>
Choice ChoiceOf(const Codes& codes, int code) {
  const auto found = std::ranges::find(codes, code);
  return static_cast<Choice>(found == codes.end() ? 0 : found - codes.begin());
}

void ReadPaper(const PageLayout& layout, Answers& answers) {
  const auto measure = Inches(layout.page_width) == kPapers[0].width ? Inches : Centimeters;
  answers.page_width = measure(layout.page_width);
  answers.page_length = measure(layout.page_length);
  const auto paper = std::ranges::find_if(kPapers, [&answers](const PaperSize& size) {
    return size.width == answers.page_width && size.length == answers.page_length;
  });
  answers.paper = static_cast<Answers::Paper>(paper - kPapers.begin());
}

/// The bottom margin is what the rest leaves, rounded down: the lines keep their height.
void ReadLines(const PageLayout& layout, Answers& answers) {
  answers.single_spaced = layout.military != 0;
  answers.header_is_numbered = layout.numbered_header_lines > 0;
  answers.lines_per_page = GetNumberedLines(layout) - answers.header_is_numbered;
  answers.top_margin = Inches(layout.top_margin);
  answers.header_margin = InUnit(layout.header_margin, layout.line_height, MeasureUnit::kLines);
  answers.footer_margin = InUnit(layout.footer_margin, layout.line_height, MeasureUnit::kLines);
  const std::int64_t line_hundredths = CountLineSteps(answers) * kWhole +
                                       answers.header_margin.hundredths +
                                       answers.footer_margin.hundredths;
  const std::int64_t left = answers.page_length.ToTwips({}) - answers.top_margin.ToTwips({}) -
                            (line_hundredths * layout.line_height + kWhole - 1) / kWhole;
  answers.bottom_margin = {static_cast<int>(std::max<std::int64_t>(left, 0) * kWhole / kInch)};
}

void ReadPageNumber(const PageLayout& layout, Answers& answers) {
  constexpr int kLastOnLeft = 300;
  constexpr int kLastInCenter = 550;
  constexpr int kLastAtTop = 500;
  constexpr Measure kUsualFromBottom{20};
  using enum Answers::Corner;

  const Measure row = Inches(layout.page_number_row);
  const bool at_top = row.hundredths <= kLastAtTop;
  answers.number_from_top = at_top ? row : Measure();
  answers.number_from_bottom =
      at_top ? kUsualFromBottom : Inches(layout.page_length - layout.page_number_row);

  const Measure column = Inches(layout.page_number_column);
  answers.number_from_right = Inches(kInch);
  if (layout.page_number_column == GetCenteredNumberColumn(layout) ||
      (column.hundredths > kLastOnLeft && column.hundredths <= kLastInCenter &&
       !layout.page_number_format.starts_with(kNumberFromRight))) {
    answers.number_place = at_top ? kTopCenter : kBottomCenter;
  } else if (column.hundredths <= kLastOnLeft) {
    answers.number_place = at_top ? kTopLeft : kBottomLeft;
    answers.number_from_left = column;
  } else {
    answers.number_place = at_top ? kTopRight : kBottomRight;
    answers.number_from_right =
        Inches(layout.page_width - GetNumberWidth(layout) - layout.page_number_column);
  }
}

Answers::Alignment AlignmentOf(const std::vector<PghFormatData>& formats, int base) {
  const auto format = std::ranges::find(formats, base, &PghFormatData::base);
  return format == formats.end()
             ? Answers::Alignment::kNone
             : std::min(static_cast<Answers::Alignment>(format->align), Answers::Alignment::kNone);
}

/// For a user without a footer, a sample text stands ready; it is used only when he chooses a place
/// for it.
void ReadHeaderAndFooter(const DocumentSettings& settings, Answers& answers) {
  answers.header = AlignmentOf(settings.pgh_formats, kPghHeader);
  const std::string& text = settings.page_layout.footer_text;
  if (text.empty()) {
    answers.footer_lines = {LoadResString(str::kSetupSampleFooter)};
    return;
  }
  answers.footer = AlignmentOf(settings.pgh_formats, kPghFooter);
  if (answers.footer == Answers::Alignment::kNone) answers.footer = Answers::Alignment::kLeft;
  answers.footer_lines = SplitString(text, '\n');
  for (std::string& line : answers.footer_lines) line.erase(line.find_last_not_of(" \t\r") + 1);
}

void ReadStamps(const DocumentSettings& settings, Answers& answers) {
  constexpr int kLastOnLeft = 500;
  constexpr int kLastKind = 2;
  const PageLayout& layout = settings.page_layout;
  answers.stamps = ChoiceOf<Answers::Stamps>(kStampCodes, layout.time_frequency);
  answers.stamp_kind = layout.time_style <= kLastKind ? layout.time_style : 0;
  answers.clock_format = 2 * ChoiceOf<int>(kHourRanges, settings.hour_range) +
                         (layout.time_size >= kTimeSizeWithSeconds);
  answers.stamps_on_right = Inches(layout.time_margin).hundredths > kLastOnLeft;
  answers.stamp_from_left = Inches(answers.stamps_on_right ? 0 : layout.time_margin);
  answers.stamp_from_right =
      Inches(answers.stamps_on_right ? layout.page_width - layout.time_margin : kInch);
  for (int number = 0; const PghFormatData& format : settings.pgh_formats) {
    if (format.flags & kPghTimecoded) answers.stamped_formats.push_back(number);
    ++number;
  }
}

/// The place in the box that a line has. Of the six places it is the one whose usual position is
/// the nearest.
int& PlaceInBox(const BoxLine& line, const BoxPlaces& places, TextBoxLines& box) {
  constexpr int kDown = 2;
  std::vector<std::pair<int, int*>> near;
  if (line.orientation == kDown) {
    near = {{std::abs(line.x - places.left), &box.left},
            {std::abs(line.x - places.right), &box.right}};
  } else {
    near = {{std::abs(line.y - places.top), &box.top},
            {std::abs(line.y - places.header), &box.header},
            {std::abs(line.y - places.footer), &box.footer},
            {std::abs(line.y - places.bottom), &box.bottom}};
  }
  return *std::ranges::min_element(near)->second;
}

void ReadBox(const DocumentSettings& settings, Answers& answers) {
  PageLayout usual;
  SplitTextToLines(usual, settings.pgh_formats, {.left = 1});
  BoxLine model = usual.box_lines.front();
  const BoxPlaces places = GetBoxPlaces(settings.page_layout, settings.pgh_formats);
  for (const BoxLine& line : settings.page_layout.box_lines) {
    if (line.orientation == 0) continue;
    PlaceInBox(line, places, answers.box) = line.lines == 2 ? 2 : 1;
    model = line;
  }
  answers.box_thickness = Points(model.thickness);
  answers.box_separation = Points(model.separation);
}

void ReadParagraphs(const DocumentSettings& settings, Answers& answers) {
  if (settings.pgh_formats.size() <= kParentheticalFormat) return;
  const auto format = [&](StandardPgh number) { return CPghFormat(settings.pgh_formats[number]); };
  const auto label = [&](StandardPgh number) {
    const auto place = static_cast<std::size_t>(settings.pgh_formats[number].label);
    return place < settings.pgh_labels.size() ? settings.pgh_labels[place] : u"";
  };
  answers.right_margin = format(kQuestionFormat).GetMargin2();
  answers.question_label = label(kQuestionFormat);
  answers.answer_label = label(kAnswerFormat);
  const std::u16string both = answers.question_label + u'|' + answers.answer_label;
  answers.labels = both == u"Q|A"     ? Answers::Labels::kPlain
                   : both == u"Q.|A." ? Answers::Labels::kWithPeriod
                                      : Answers::Labels::kOther;
  const CPghFormat answer = format(kAnswerFormat);
  answers.symbol_indent = Characters(answer.GetMargin4());
  answers.symbol_distance = Characters(answer.GetMargin3() - answer.GetMargin4());
  answers.hanging = answer.GetMargin1() > 0 && answer.GetMargin1() >= answer.GetMargin4();
  const CPghFormat continued = format(kQuestionContinuation);
  answers.continuation_indent = Characters(continued.GetMargin4() - continued.GetMargin1());
  answers.speaker_indent = Characters(format(kSpeakerFormat).GetMargin4());
  answers.speaker_margin = Characters(format(kSpeakerFormat).GetMargin1());
  answers.parenthetical_indent = Characters(format(kParentheticalFormat).GetMargin4());
  answers.parenthetical_margin = Characters(format(kParentheticalFormat).GetMargin1());
}

/// The choice that comes nearest to a template.
template <class ByLine>
ByLine ReadByLine(const std::string& pattern) {
  if (pattern.empty()) return ByLine::kNone;
  if (pattern.starts_with('{')) return ByLine::kSpeakerFirst;
  return pattern.find("{M") != pattern.npos ? ByLine::kMixedCase : ByLine::kCapitals;
}

}  // namespace

SetupAnswers ReadSetupAnswers(const DocumentSettings& settings) {
  const PageLayout& layout = settings.page_layout;
  SetupAnswers answers;
  answers.pitch = PitchOf(std::max(layout.twips_per_unit, 1));
  answers.left_margin = Inches(layout.left_offset);
  answers.line_number_distance = Inches(layout.line_number_margin);
  ReadPaper(layout, answers);
  ReadLines(layout, answers);
  ReadPageNumber(layout, answers);
  ReadHeaderAndFooter(settings, answers);
  ReadStamps(settings, answers);
  ReadBox(settings, answers);
  ReadParagraphs(settings, answers);
  if (settings.sq_by_use_q || settings.sq_by_template.empty()) {
    answers.speaker_by_line = ReadByLine<Answers::SpeakerByLine>(settings.sq_by_template);
  }
  answers.question_by_line = ReadByLine<Answers::QuestionByLine>(settings.qs_by_template);
  return answers;
}

}  // namespace quorvex
