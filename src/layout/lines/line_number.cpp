#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/pages/page_number_format.h"
#include "layout/lines/line_parts.h"

namespace quorvex {
namespace {

bool HasNumber(const LayoutContext& context, const PageLine& line, const PghFormatData& format) {
  const PageLayout& layout = context.layout();
  if (line.kind == LineKind::kPrintCommand || line.kind == LineKind::kFooter) return false;
  if (line.kind == LineKind::kHeader &&
      (format.base != kPghHeader || layout.numbered_header_lines < 1)) {
    return false;
  }
  const bool on_half_line = !layout.military && line.position.line % 2 != 0;
  return !on_half_line || context.options().number_half_lines;
}

void AddNumber(const LayoutContext& context, PageLine& line, int number, int y) {
  if (context.options().line_numbers == LayoutOptions::LineNumbers::kNever) return;
  if (context.text_left() == context.number_left()) return;  // no room for them
  if (!PageInRange(context.layout().lines_to_print, number)) return;
  std::string text = IntToString(number);
  if (number < 10) text.insert(0, 1, ' ');
  if (context.layout().page_number_row == -1) {
    text.insert(0, FormatPageNumber(line.position, context.options().page_number_format) + ' ');
  }
  CTextUnit unit = context.MakeUnit(StdStringToWString(text), kNumberUnit,
                                    context.layout().line_num_font, context.number_left(), y);
  context.Finish(unit);
  line.units.push_back(std::move(unit));
}

}  // namespace

void AddLineNumber(const LayoutContext& context, PageLine& line, const PghFormatData& format) {
  if (HasNumber(context, line, format)) AddNumber(context, line, line.number, line.bottom());
}

void AddSkippedNumber(const LayoutContext& context, PageLine& line) {
  AddNumber(context, line, line.number - 1, line.top + line.space_above);
}

void AddEmptyLineText(const LayoutContext& context, PageLine& line, std::string_view text) {
  if (text.empty()) return;
  const PghFormatData& format = context.document().GetPghFormat(kFixedFormat);
  CTextUnit unit =
      context.MakeUnit(StdStringToWString(text), kNumberUnit, context.layout().line_num_font,
                       context.text_left() + context.FormatDistance(format.left), line.bottom());
  context.Finish(unit);
  line.units.push_back(std::move(unit));
}

void AddParagraphNumber(const LayoutContext& context, PageLine& line, const PghFormatData& format) {
  if (!context.layout().number_qs || !(format.flags & kPghNumbered)) return;
  if (line.kind != LineKind::kText) return;
  PagePosition position = line.position;
  position.omitted = 0;  // that is about page numbers
  const std::string number =
      FormatPageNumber(position, GetParagraphNumberFormat(context.document()));
  CTextUnit unit = context.MakeUnit(
      StdStringToWString(number), kNumberUnit, context.layout().line_num_font,
      context.layout().question_number_margin + context.text_left(), line.bottom());
  context.Finish(unit);
  line.units.push_back(std::move(unit));
}

}  // namespace quorvex
