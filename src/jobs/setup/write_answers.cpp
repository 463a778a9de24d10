// The answers of the document setup become settings.

#include <algorithm>
#include <cstdint>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "jobs/setup/setup_codes.h"
#include "settings/values/page_measures.h"

namespace quorvex {
namespace {

using namespace setup;
using Answers = SetupAnswers;

class AnswerWriter {
 public:
  AnswerWriter(const Answers& answers, DocumentSettings& settings)
      : answers_(answers),
        scale_(GetSetupScale(answers)),
        settings_(settings),
        layout_(settings.page_layout),
        formats_(settings.pgh_formats) {}

  void Write() {
    WritePage();
    WritePageNumber();
    WriteHeaderAndFooter();
    WriteStamps();
    if (formats_.size() > kParentheticalFormat) {
      WriteParagraphs();
      WriteLabels();
      WriteByLines();
    }
    WriteBox();
  }

 private:
  int Twips(const Measure& length) const { return length.ToTwips(scale_); }
  /// Formats count every column alike, whatever the pitch.
  int FormatTwips(const Measure& length) const {
    return ToColumns(length, scale_) * kTwipsPerColumn;
  }

  void WritePage() {
    layout_.military = answers_.single_spaced;
    layout_.lines_to_print = answers_.single_spaced ? "1,5,10,15,20,25,30,35,40,45,50,55" : "";
    layout_.twips_per_unit = scale_.character_width;
    layout_.line_height = static_cast<std::int16_t>(scale_.line_height);
    layout_.page_length = Twips(answers_.page_length);
    layout_.page_width = Twips(answers_.page_width);
    layout_.numbered_header_lines = answers_.header_is_numbered;
    layout_.lines_per_page = CountLineSteps(answers_);
    layout_.top_margin = Twips(answers_.top_margin);
    layout_.left_offset = Twips(answers_.left_margin);
    layout_.line_number_margin = Twips(answers_.line_number_distance);
  }

  /// Words that the user has put around the number stay, and so does the form of paragraph numbers.
  void WriteNumberFormat() {
    std::string& formats = layout_.page_number_format;
    const std::string own = formats.substr(0, formats.find('|'));
    if (!own.empty() && own != kNumberFromLeft && own != kNumberFromRight) return;
    formats.replace(0, own.size(), answers_.NumberIsOnRight() ? kNumberFromRight : kNumberFromLeft);
  }

  void WritePageNumber() {
    WriteNumberFormat();
    const int row = answers_.NumberIsAtTop()
                        ? Twips(answers_.number_from_top)
                        : layout_.page_length - Twips(answers_.number_from_bottom);
    if (row != 0 || layout_.page_number_row != kNumberOnEveryLine) layout_.page_number_row = row;
    if (answers_.NumberIsOnRight()) {
      layout_.page_number_column = std::max(
          layout_.page_width - GetNumberWidth(layout_) - Twips(answers_.number_from_right), 0);
    } else {
      layout_.page_number_column = answers_.NumberIsOnLeft() ? Twips(answers_.number_from_left)
                                                             : GetCenteredNumberColumn(layout_);
    }
  }

  void Align(int base, Answers::Alignment alignment) {
    const auto format = std::ranges::find(formats_, base, &PghFormatData::base);
    if (format == formats_.end() || alignment == Answers::Alignment::kNone) return;
    format->align = static_cast<std::uint8_t>(alignment);
  }

  void WriteHeaderAndFooter() {
    Align(kPghHeader, answers_.header);
    Align(kPghFooter, answers_.footer);
    layout_.header_margin = Twips(answers_.header_margin);
    layout_.footer_margin = Twips(answers_.footer_margin);
    std::string text = JoinStrings(answers_.footer_lines, '\n');
    text.erase(text.find_last_not_of(" \t\n") + 1);
    SetFooterText(layout_, answers_.footer == Answers::Alignment::kNone ? "" : text);
  }

  void WriteStamps() {
    const auto clock = static_cast<std::size_t>(answers_.clock_format);
    layout_.time_frequency =
        static_cast<std::uint8_t>(kStampCodes.at(static_cast<std::size_t>(answers_.stamps)));
    layout_.time_style = static_cast<std::uint8_t>(answers_.stamp_kind);
    layout_.time_size = clock % 2 != 0 ? kTimeSizeWithSeconds : kTimeSizeWithSeconds - 1;
    settings_.hour_range = kHourRanges.at(clock / 2);
    layout_.time_margin = answers_.stamps_on_right
                              ? layout_.page_width - Twips(answers_.stamp_from_right)
                              : Twips(answers_.stamp_from_left);
    for (int number = 0; PghFormatData & format : formats_) {
      SetFlag(format, kPghTimecoded, std::ranges::count(answers_.stamped_formats, number++) > 0);
    }
  }

  void SetIndents(std::initializer_list<int> numbers, int left, int label, int text) {
    for (const int number : numbers) {
      PghFormatData& format = formats_[static_cast<std::size_t>(number)];
      format.left = left;
      format.indent = label;
      format.text = text;
    }
  }

  void WriteParagraphs() {
    for (PghFormatData& format : formats_) format.right = answers_.right_margin * kTwipsPerColumn;
    const int symbol = FormatTwips(answers_.symbol_indent);
    const int text = symbol + FormatTwips(answers_.symbol_distance);
    const int left = answers_.hanging ? text : 0;
    SetIndents({kQuestionFormat, kAnswerFormat}, left, symbol, text);
    SetIndents({kQuestionContinuation, kAnswerContinuation}, left,
               left + FormatTwips(answers_.continuation_indent), 0);
    const int speaker = FormatTwips(answers_.speaker_indent);
    SetIndents({kSpeakerFormat, kSpeakerContinuation}, FormatTwips(answers_.speaker_margin),
               speaker, speaker);
    const int aside = FormatTwips(answers_.parenthetical_indent);
    SetIndents({kParentheticalFormat}, FormatTwips(answers_.parenthetical_margin), aside, aside);
  }

  void WriteLabels() {
    constexpr int kQuestionLabel = 1;
    constexpr int kAnswerLabel = 2;
    auto& labels = settings_.pgh_labels;
    if (labels.size() <= kAnswerLabel) labels.resize(kAnswerLabel + 1);
    labels[kQuestionLabel] = answers_.question_label;
    labels[kAnswerLabel] = answers_.answer_label;
    formats_[kQuestionFormat].label = kQuestionLabel;
    formats_[kAnswerFormat].label = kAnswerLabel;
  }

  /// The template of a by-line that begins a question, whose format it lays out like one.
  template <class ByLine>
  std::string WriteQuestionByLine(ByLine style, int format) {
    const std::string symbol = WStringToStdString(answers_.question_label);
    const PghFormatData& question = formats_[kQuestionFormat];
    const bool speaker_first = style == ByLine::kSpeakerFirst;
    PlaceByLine(format, question.left,
                speaker_first ? formats_[kSpeakerFormat].indent : question.indent);
    if (speaker_first) return "{C:  " + symbol + "  ";
    const int padding =
        ToColumns(answers_.symbol_distance, scale_) - static_cast<int>(symbol.size());
    return symbol + std::string(static_cast<std::size_t>(std::max(padding, 0)), ' ') +
           (style == ByLine::kMixedCase ? " ({M) " : " ({C) ");
  }

  /// Indents a by-line's format. A user may have by-lines written in a format of testimony, which
  /// keeps its own margins.
  void PlaceByLine(int format, int left, int indent) {
    if (format > kParentheticalFormat && format < std::ssize(formats_)) {
      SetIndents({format}, left, indent, indent);
    }
  }

  /// Whether the label gets its colon by itself, as a speaker's does.
  bool AddsColon(int format) const {
    return format >= 0 && format < std::ssize(formats_) &&
           formats_[static_cast<std::size_t>(format)].base == kPghSpeaker;
  }

  void WriteByLines() {
    if (answers_.speaker_by_line == Answers::SpeakerByLine::kBy) {
      PlaceByLine(settings_.sq_by_pgh, 0, 0);
      settings_.sq_by_template = AddsColon(settings_.sq_by_pgh) ? "BY {C" : "BY {C:";
      settings_.sq_by_use_q = false;
    } else if (answers_.speaker_by_line != Answers::SpeakerByLine::kNone) {
      settings_.sq_by_template = WriteQuestionByLine(answers_.speaker_by_line, settings_.sq_by_pgh);
      settings_.sq_by_use_q = true;
    }
    if (answers_.question_by_line != Answers::QuestionByLine::kNone) {
      settings_.qs_by_template =
          WriteQuestionByLine(answers_.question_by_line, settings_.qs_by_pgh);
      settings_.qs_by_use_q = true;
    }
  }

  void WriteBox() {
    SplitTextToLines(layout_, formats_, answers_.box);
    for (BoxLine& line : layout_.box_lines) {
      if (line.orientation == 0) continue;
      line.thickness = std::max(Twips(answers_.box_thickness), 1);
      line.separation = static_cast<std::uint8_t>(Twips(answers_.box_separation));
    }
  }

  const Answers& answers_;
  const MeasureScale scale_;
  DocumentSettings& settings_;
  PageLayout& layout_;
  std::vector<PghFormatData>& formats_;
};

}  // namespace

DocumentSettings WriteSetupAnswers(SetupAnswers answers, DocumentSettings settings) {
  answers.ApplyPresets();
  AnswerWriter(answers, settings).Write();
  return settings;
}

}  // namespace quorvex
