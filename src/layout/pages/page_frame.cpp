// What stands around the text of a page: header, footer, page number and box.

#include <algorithm>
#include <cstdint>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/model/redaction.h"
#include "document/pages/page_number_format.h"
#include "document/pages/pagination.h"
#include "layout/lines/justify.h"
#include "layout/pages/page_maker.h"

namespace quorvex {

/// Moves the lines together if the last of them or the footer would stand below the paper. With so
/// many lines that letters would touch, they stay as they are.
void PageMaker::FitLines() {
  constexpr int kUnprinted = 240;
  constexpr int kLeastHeight = 200;
  constexpr int kBelowFooter = 2;  // lines of room, for the box
  PageLayout& layout = options_.layout;
  const bool has_header = options_.headers && !(page_.position.omitted & kOmitHeader);
  const bool has_footer = options_.footers && !(page_.position.omitted & kOmitFooter);
  // Double-spaced text leaves half a line below its last one.
  const std::int64_t rows =
      GetPageLength(document_) - first_line_ - (layout.military ? 0 : 1) +
      (has_header ? CountRows(running_.GetHeader(page_.position.abs_page), kPghHeader) : 0) +
      (has_footer ? CountFooterRows() : 0);
  const int margins = layout.top_margin + layout.header_margin + layout.footer_margin;
  if (margins + rows * layout.line_height + layout.line_height / 2 <= layout.page_length) return;
  const auto height = (layout.page_length - kUnprinted - margins) / (rows + kBelowFooter);
  if (height >= kLeastHeight) layout.line_height = static_cast<std::int16_t>(height);
}

int PageMaker::CountFooterRows() const {
  CParagraph* const footer = running_.GetFooter(page_.position.abs_page);
  if (footer) return CountRows(footer, kPghFooter);
  const std::string& text = GetFooterText(document_);
  return text.empty() ? 0 : static_cast<int>(std::ranges::count(text, '\n')) + 1;
}

/// The lines of a header or footer, as many as their spacing takes.
int PageMaker::CountRows(const CParagraph* paragraph, int base) const {
  int rows = 0;
  for (; paragraph && GetBaseWithPictures(document_, *paragraph) == base;
       paragraph = paragraph->Next()) {
    if (paragraph->IsPrintCommand()) continue;
    const auto lines = std::ssize(document_.pagination().GetLines(*paragraph));
    rows += static_cast<int>(lines) * paragraph->GetSpacing();
  }
  return rows;
}

void PageMaker::AddPageNumber() {
  if (options_.breaks == LayoutOptions::Breaks::kNone) return;
  const bool on_its_own_line = options_.breaks == LayoutOptions::Breaks::kCompact;
  if (on_its_own_line && IsInMiddleOfPage()) return;
  const PageLayout& layout = options_.layout;
  if (layout.page_number_row == -1 && !on_its_own_line) return;
  const std::string text = FormatPageNumber(page_.position, options_.page_number_format);
  if (text.empty() && !on_its_own_line) return;
  CTextUnit number =
      context_.MakeUnit(StdStringToWString(text), kPageNumberUnit, layout.page_num_font,
                        layout.page_number_column - context_.hidden(), 0);
  number.y =
      on_its_own_line ? layout.line_height : layout.page_number_row + context_.GetAscent(number);
  context_.Finish(number);
  page_.page_number = std::move(number);
}

void PageMaker::AddHeader() {
  const PageLayout& layout = options_.layout;
  if (options_.breaks == LayoutOptions::Breaks::kNone) return;
  if (options_.breaks == LayoutOptions::Breaks::kCompact) {
    constexpr int kBelowNumber = 90;  // its letters hang lower than its line
    if (!IsInMiddleOfPage()) y_ = layout.line_height + kBelowNumber;
    return;
  }
  y_ = layout.top_margin;
  if (options_.headers && !(page_.position.omitted & kOmitHeader)) {
    AddRunningLines(running_.GetHeader(page_.position.abs_page), LineKind::kHeader);
  }
  y_ += layout.header_margin;
  // A window may begin further down.
  y_ += std::max(page_.position.line - first_line_, 0) * layout.line_height;
}

void PageMaker::AddFooter() {
  if (options_.breaks != LayoutOptions::Breaks::kPages) return;
  y_ = options_.footer_top.value_or(y_ + options_.layout.footer_margin);
  page_.footer_top = y_;
  if (!options_.footers || (page_.position.omitted & kOmitFooter)) return;
  if (CParagraph* footer = running_.GetFooter(page_.position.abs_page)) {
    AddRunningLines(footer, LineKind::kFooter);
  } else {
    AddFooterText();
  }
}

void PageMaker::AddRunningLines(CParagraph* paragraph, LineKind kind) {
  if (!paragraph) return;
  const int base = kind == LineKind::kHeader ? kPghHeader : kPghFooter;
  const PageFields fields = MakeFields(kind == LineKind::kHeader || !last_ ? *first_ : *last_);
  int half_line = 0;
  int space_above = 0;
  for (; paragraph && GetBaseWithPictures(document_, *paragraph) == base;
       paragraph = paragraph->Next()) {
    if (paragraph->IsPrintCommand()) {
      AddPicture(*paragraph, y_);
      continue;
    }
    const PghFormatData& format = GetFormatDefinition(document_, *paragraph);
    const auto& lines = document_.pagination().GetLines(*paragraph);
    for (std::size_t i = 0; i < lines.size(); ++i) {
      PageLine line;
      line.kind = kind;
      line.first = i == 0;
      line.last = i + 1 == lines.size();
      line.start = {paragraph->GetId(), lines[i].start};
      line.end = line.last ? paragraph->GetTextLength() : lines[i + 1].start;
      line.position = page_.position;
      line.position.line = half_line;
      line.number = NumberOf(half_line);
      line.top = y_;
      line.space_above = space_above;
      line.height = HeightOf(format) + space_above;
      FillLine(line, *paragraph, format, &fields);
      y_ = line.bottom();
      half_line += paragraph->GetSpacing();
      space_above =
          paragraph->GetSpacing() > 1 && options_.spacing ? options_.layout.line_height : 0;
      page_.lines.push_back(std::move(line));
    }
  }
}

/// The footer that every page of a transcript has unless a paragraph gives another.
void PageMaker::AddFooterText() {
  const auto& formats = document_.header().formats;
  const auto found = std::find_if(formats.begin(), formats.end(), [](const PghFormatData& format) {
    return format.base == kPghFooter;
  });
  const PghFormatData& format = found != formats.end() ? *found : document_.GetPghFormat(0);
  const std::u16string text = StdStringToWString(GetFooterText(document_));
  if (text.empty()) return;
  const PageFields fields = MakeFields(last_ ? *last_ : *first_);
  std::vector<std::u16string> rows = SplitString(text, u'\n');
  if (rows.back().empty()) rows.pop_back();
  for (std::u16string& row : rows) {
    while (row.ends_with(u'\r')) row.pop_back();
    fields.Fill(row);
    PageLine line;
    line.kind = LineKind::kFooter;
    line.position = page_.position;
    line.top = y_;
    line.height = HeightOf(format);
    line.text_left = context_.text_left();
    line.units.push_back(context_.MakeUnit(
        std::move(row), kPlainText, format.font,
        context_.text_left() + context_.FormatDistance(format.left), line.bottom()));
    line.units.back().format =
        found != formats.end() ? static_cast<int>(found - formats.begin()) : 0;
    context_.Finish(line.units.back());
    AlignText(context_, line, 0, static_cast<TextAlignment>(format.align),
              context_.text_left() + context_.FormatDistance(format.right));
    y_ += line.height * std::max<int>(format.spacing, 1);
    page_.lines.push_back(std::move(line));
  }
}

PageFields PageMaker::MakeFields(CParagraph& paragraph) const {
  const ParagraphTime time = GetShownTime(context_, *first_, first_index_);
  PageFields fields;
  fields.time = StdStringToWString(FormatClockTime(time.time, options_.layout.time_size));
  fields.speaker = GetSpeakerName(document_, paragraph);
  fields.page = page_.position.page;
  fields.line = NumberOf(page_.position.line);
  fields.volume = page_.position.volume;
  return fields;
}

/// Adds the picture of a "Graphic" command.
void PageMaker::AddPicture(const CParagraph& command, int top) {
  if (command.GetFormat() != kGraphicCommand || !command.IsPrintCommand()) return;
  const std::u16string link =
      options_.conceal_redacted ? GetShownText(document_, command) : command.GetPlainText();
  const std::vector<std::string> parts = ReadGraphicLink(link);
  if (parts.empty()) return;
  const int width = StringToInt(parts[3]);
  if (width <= 0) return;
  page_.pictures.push_back({command.GetId(), parts[0], StringToInt(parts[1]) + context_.text_left(),
                            top + StringToInt(parts[2]), width, StringToInt(parts[4])});
}

void PageMaker::AddBox() {
  if (!options_.box || (page_.position.omitted & kOmitTextBox)) return;
  if (options_.breaks != LayoutOptions::Breaks::kPages) return;
  constexpr int kAcross = 1;
  constexpr int kDown = 2;
  constexpr int kLow = 8000;       // the second rule of a lower line stands above it
  constexpr int kFarRight = 6000;  // that of a line on the right stands left of it
  const auto& lines = options_.layout.box_lines;
  // Where lines have moved together, so has the box.
  const int text_top = options_.layout.top_margin + options_.layout.header_margin;
  const auto moved = [&](std::int64_t y) {
    if (y > text_top) {
      y = text_top + (y - text_top) * options_.layout.line_height / usual_line_height_;
    }
    return static_cast<int>(y);
  };
  for (int i = 0; i < static_cast<int>(lines.size()); ++i) {
    const BoxLine& box = lines[static_cast<std::size_t>(i)];
    PageRect area{box.x - context_.hidden(), moved(box.y), box.thickness, box.thickness};
    if (box.orientation == kAcross) area.width += box.length;
    if (box.orientation == kDown) area.height = moved(std::int64_t{box.y} + box.length) - area.top;
    if ((box.orientation != kAcross && box.orientation != kDown) || area.width <= 0 ||
        area.height <= 0) {
      continue;
    }
    page_.rules.push_back({area, i});
    if (box.lines != 2) continue;
    if (box.orientation == kAcross) {
      area.top += box.y > kLow ? -box.separation : box.separation;
    } else {
      area.left += area.left > kFarRight ? -box.separation : box.separation;
    }
    page_.rules.push_back({area, i});
  }
}

}  // namespace quorvex
