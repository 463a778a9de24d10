#include "layout/pages/page_maker.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/pages/line_numbers.h"
#include "document/pages/page_number_format.h"
#include "document/pages/pagination.h"
#include "layout/lines/narrow_lines.h"

namespace quorvex {

bool IsShown(const CEngDoc& document, const LayoutOptions& options, const CParagraph& paragraph) {
  if (options.print_commands || CountsOnPage(document, paragraph)) return true;
  return options.comments && paragraph.IsPrintCommand() && paragraph.GetFormat() == kCommentCommand;
}

CParagraph& FindFirstText(CEngDoc& document, CParagraph& page_start) {
  CParagraph* text = &page_start;
  while (text && !CountsOnPage(document, *text)) text = text->Next();
  const auto page_of = [&](const CParagraph& paragraph) {
    return document.pagination().GetFirstLine(paragraph).abs_page;
  };
  return text && page_of(*text) == page_of(page_start) ? *text : page_start;
}

PageMaker::PageMaker(const CDocHandle& start, const LayoutOptions& options,
                     const TextMeasurer& measurer)
    : document_(start.GetDocument()),
      options_(options),
      context_(document_, options_, measurer),
      running_(document_.Get<RunningParagraphs>()),
      at_{&start.GetParagraph(), 0} {
  options_.layout = MakeReadable(options_.layout);
  at_.line = static_cast<std::size_t>(
      document_.pagination().FindLine(*at_.paragraph, start.GetCharIndex()));
  while (!IsShown(*at_.paragraph) && at_.paragraph->Next()) at_ = {at_.paragraph->Next(), 0};
  TakeInLabelLine();

  first_ = &FindFirstText(document_, *at_.paragraph);
  const Place text{first_, first_ == at_.paragraph ? at_.line : 0};
  first_index_ =
      first_->text().SkipCodes(document_.pagination().GetLines(*first_)[text.line].start);
  page_.position = GetPosition(text);
  page_.width = options_.layout.page_width;
  page_.height = options_.layout.page_length;
  first_line_ = GetFirstLineOfPage(document_);
  // Numbers that are left out at a page's start are left out on all of it.
  if (options_.line_numbers == LayoutOptions::LineNumbers::kAsIs &&
      (page_.position.omitted & kOmitLineNumbers)) {
    options_.line_numbers = LayoutOptions::LineNumbers::kNever;
  }
  if (options_.page_number_format.empty()) {
    options_.page_number_format = running_.GetPageNumberFormat(*first_);
  }
  if (options_.page_number_format.empty()) {
    options_.page_number_format = GetDefaultPageNumberFormat(document_);
  }
  usual_line_height_ = options_.layout.line_height;
  if (options_.breaks == LayoutOptions::Breaks::kPages && !options_.print_commands) FitLines();
  page_.line_height = options_.layout.line_height;
}

Page PageMaker::Make(int height) {
  page_.name =
      StdStringToWString(NamePage(page_.position.page, options_.page_number_format).Whole());
  AddPageNumber();
  AddHeader();
  const int begin = IsInMiddleOfPage() ? y_ : 0;
  const int limit = begin + height;
  page_.top = -begin;
  AddBody(limit);
  if (y_ <= limit) {
    AddEmptyLines();
    AddFooter();
  }
  AddBox();
  page_.height = GetPageHeight();
  if (options_.max_text_width > 0) {
    NarrowWideLines(page_, options_.max_text_width - context_.hidden());
  }
  return std::move(page_);
}

Page PageMaker::MakeNextEmpty() {
  ++page_.position.abs_page;
  ++page_.position.page;
  page_.position.line = first_line_;
  at_ = {nullptr, 0};
  return Make();
}

/// The height of the page. One with far more lines than it has room for grows: nothing may be
/// missing on paper. Windows may show less than whole pages; a line's height then parts one from
/// the next.
int PageMaker::GetPageHeight() const {
  const int height = options_.layout.line_height;
  if (options_.breaks != LayoutOptions::Breaks::kPages || options_.print_commands) {
    return y_ + height;
  }
  int bottom = 0;
  for (const PageLine& line : page_.lines) bottom = std::max(bottom, line.bottom() + height / 2);
  return std::max(options_.layout.page_length, bottom);
}

// The walk over the document ----------------------------------------------------------------------

PagePosition PageMaker::GetPosition(const Place& place) const {
  Pagination& pagination = document_.pagination();
  const CParagraph& paragraph = *place.paragraph;
  PagePosition position =
      place.line == 0
          ? pagination.GetFirstLine(paragraph)
          : pagination.GetPosition(paragraph, pagination.GetLines(paragraph)[place.line].start);
  if (options_.force_page_numbers) position.omitted &= ~kOmitPageNumber;
  return position;
}

/// A label with a line for itself is shown wherever its text is, unless it ends the page before.
void PageMaker::TakeInLabelLine() {
  const Place label{at_.paragraph, 0};
  const bool is_below_label = at_.line == 1 && document_.pagination().HasLabelLine(*at_.paragraph);
  if (is_below_label && GetPosition(label).abs_page == GetPosition(at_).abs_page) at_ = label;
}

/// Goes back to the commands in front of the page's first paragraph: pictures there belong to the
/// page.
void PageMaker::StepBackOverCommands() {
  if (!at_.paragraph || at_.line != 0) return;
  for (CParagraph* before = at_.paragraph->Previous(); before && !IsShown(*before);
       before = before->Previous()) {
    if (!IsOnPage(GetPosition({before, 0}))) break;
    at_ = {before, 0};
  }
}

void PageMaker::Advance() {
  if (++at_.line < document_.pagination().GetLines(*at_.paragraph).size()) return;
  at_ = {at_.paragraph->Next(), 0};
}

// Lines -------------------------------------------------------------------------------------------

int PageMaker::HeightOf(const PghFormatData& format) const {
  return format.line_height >= 20 ? format.line_height : options_.layout.line_height;
}

int PageMaker::NumberOf(int half_line) const { return GetLineNumber(document_, half_line); }

void PageMaker::AddBody(int limit) {
  StepBackOverCommands();
  for (; at_.paragraph; Advance()) {
    const PagePosition position = GetPosition(at_);
    if (!IsOnPage(position) || y_ > limit) break;
    if (IsShown(*at_.paragraph)) {
      AddBodyLine(position);
    } else if (at_.line == 0 && GetBaseWithPictures(document_, *at_.paragraph) != kPghHeader &&
               GetBaseWithPictures(document_, *at_.paragraph) != kPghFooter) {
      AddPicture(*at_.paragraph, y_);
    }
  }
  while (at_.paragraph && !IsShown(*at_.paragraph)) at_ = {at_.paragraph->Next(), 0};
  page_.document_end = at_.paragraph == nullptr;
  if (at_.paragraph) {
    page_.next = {at_.paragraph->GetId(),
                  document_.pagination().GetLines(*at_.paragraph)[at_.line].start};
  }
}

void PageMaker::AddBodyLine(const PagePosition& position) {
  CParagraph& paragraph = *at_.paragraph;
  const auto& lines = document_.pagination().GetLines(paragraph);
  const PghFormatData& format = GetFormatDefinition(document_, paragraph);
  const bool counts = CountsOnPage(document_, paragraph);

  PageLine& line = page_.lines.emplace_back();
  line.kind = counts ? LineKind::kText : LineKind::kPrintCommand;
  line.first = at_.line == 0;
  line.last = at_.line + 1 == lines.size();
  line.start = {paragraph.GetId(), lines[at_.line].start};
  line.end = line.last ? paragraph.GetTextLength() : lines[at_.line + 1].start;
  line.position = position;
  line.number = NumberOf(position.line);
  line.top = y_;
  if (counts && last_line_ >= 0 && options_.spacing) {
    const int skipped = std::max(position.line - last_line_ - 1, 0);
    line.space_above = skipped * options_.layout.line_height;
  }
  line.height = line.space_above + HeightOf(format);
  y_ = line.bottom();

  if (options_.layout.military && line.space_above > 0) AddSkippedNumber(context_, line);
  FillLine(line, paragraph, format);
  if (counts) {
    last_line_ = position.line;
    last_ = &paragraph;
  }
}

void PageMaker::FillLine(PageLine& line, CParagraph& paragraph, const PghFormatData& format,
                         const PageFields* fields) {
  line.text_left = context_.text_left();
  AddLineNumber(context_, line, format);
  int x = context_.text_left() + context_.FormatDistance(format.left);
  Leader leader;
  if (line.first) {
    x = AddLabel(context_, line, paragraph, format, leader);
    AddParagraphNumber(context_, line, format);
  }
  x = AddText(context_, line, paragraph, format, x, fields);
  if (line.first && format.base == kPghCaption) {
    AddCaptionLabel(context_, line, paragraph, format);
  } else {
    AddLeader(context_, line, paragraph, format, leader, x);
  }
  AddTime(context_, line, paragraph, format);
}

/// Whether a conditional page break behind the last line ends the page.
bool PageMaker::IsCutShort() const {
  for (const CParagraph* after = last_ ? last_->Next() : nullptr; after && after->IsPrintCommand();
       after = after->Next()) {
    if (after->GetFormat() == kConditionalPageBreak) return true;
  }
  return false;
}

/// Adds the lines that the text leaves free: they keep their numbers.
void PageMaker::AddEmptyLines() {
  const bool pages = options_.breaks == LayoutOptions::Breaks::kPages;
  if (!pages || !options_.fill_pages || options_.print_commands) return;
  const int step = options_.layout.military ? 1 : 2;
  const int height = options_.layout.line_height;
  const int last = last_line_ >= 0 ? last_line_ : page_.position.line - 1;
  const int last_bottom = y_;
  // Double-spaced lines stand on whole numbered lines.
  const int first = step == 1 ? last + 1 : (last + 2) / 2 * 2;

  const int page_length = GetPageLength(document_);
  const std::string text = IsCutShort() ? options_.layout.blank_print_line : std::string();
  for (int half_line = first; half_line < page_length; half_line += step) {
    PageLine line;
    line.kind = LineKind::kEmpty;
    line.position = page_.position;
    line.position.line = half_line;
    line.number = NumberOf(half_line);
    line.top = y_;
    line.height = last_bottom + (half_line - last) * height - y_;
    if (line.bottom() > page_.height) break;
    y_ = line.bottom();
    line.text_left = context_.text_left();
    AddLineNumber(context_, line, document_.GetPghFormat(kFixedFormat));
    AddEmptyLineText(context_, line, text);
    page_.lines.push_back(std::move(line));
  }
}

}  // namespace quorvex
