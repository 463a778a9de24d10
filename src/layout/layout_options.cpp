#include "layout/layout_options.h"

#include <algorithm>
#include <utility>

#include "document/eng_doc.h"
#include "document/job/edit_time.h"
#include "layout/lines/line_parts.h"
#include "layout/print/multi_page_options.h"

namespace quorvex {
namespace {

/// Where letters must end so that printers reach them.
int GetEdgeOfPaper(const PageLayout& layout) {
  constexpr int kUnprinted = 360;
  return layout.page_width - kUnprinted;
}

/// Widens the margin of line numbers where page numbers stand in front of them, so that a blank
/// parts these from the text.
void MakeRoomForPageNumbers(PageLayout& layout, std::string_view format) {
  constexpr int kLineNumber = 4;  // a blank, two digits and another blank
  format = format.substr(0, format.find('|'));
  const auto digits = std::count(format.begin(), format.end(), '#');
  const std::size_t field = format.find('{');
  const std::size_t end = format.find('}', field);
  const std::size_t text = end == format.npos ? 0 : format.size() - (end + 1 - field);
  const int columns = static_cast<int>(text) + static_cast<int>(digits) + kLineNumber;
  layout.line_number_margin = std::max(layout.line_number_margin, columns * layout.twips_per_unit);
}

/// Widens the margin in which times stand, so that they don't take the place of line numbers. Paper
/// narrows long times instead, which plain text can't.
void MakeRoomForTimes(PageLayout& layout, int length) {
  const bool before_numbers = layout.time_margin <= layout.left_offset;
  const int next = layout.left_offset + (before_numbers ? 0 : layout.line_number_margin);
  const int end = layout.time_margin + (length + 1) * layout.twips_per_unit;
  if (length == 0 || layout.time_margin > next || end <= next) return;
  (before_numbers ? layout.left_offset : layout.line_number_margin) += end - next;
  layout.page_number_column += end - next;
}

}  // namespace

PageLayout MakeReadable(PageLayout layout) {
  const PageLayout usual;
  const auto keep_within = [](auto& value, int least, int most, int otherwise) {
    if (value < least || value > most) {
      value = static_cast<std::remove_reference_t<decltype(value)>>(otherwise);
    }
  };
  keep_within(layout.twips_per_unit, 20, 1440, usual.twips_per_unit);
  keep_within(layout.line_height, 20, 2880, usual.line_height);
  keep_within(layout.page_width, 1440, 100'000, usual.page_width);
  keep_within(layout.page_length, 1440, 100'000, usual.page_length);
  const int width = layout.page_width;
  const int length = layout.page_length;
  keep_within(layout.top_margin, 0, length / 2, 0);
  keep_within(layout.header_margin, 0, length / 2, 0);
  keep_within(layout.footer_margin, 0, length / 2, 0);
  keep_within(layout.left_offset, 0, width / 2, 0);
  keep_within(layout.line_number_margin, 0, width / 2, 0);
  keep_within(layout.page_number_column, 0, 2 * width, 0);
  keep_within(layout.page_number_row, -1, length, 0);
  keep_within(layout.time_margin, 0, width, 0);
  keep_within(layout.question_number_margin, -width, width, 0);
  if (layout.page_number_row == -1) MakeRoomForPageNumbers(layout, layout.page_number_format);
  return layout;
}

LayoutOptions ScreenOptions(const CEngDoc& document, const ColorScheme& scheme) {
  LayoutOptions options;
  options.offset_elapsed = !HasVoiceData(document);
  options.layout = MakeReadable(document.header().layout);
  options.max_text_width = GetEdgeOfPaper(options.layout);
  options.breaks = static_cast<LayoutOptions::Breaks>(std::clamp(scheme.page_breaks, 0, 2));
  options.box = scheme.IsPageView();
  options.print_commands = scheme.dsp_prt_cmds;
  options.spacing = scheme.dsp_spacing;
  options.line_number_margin = scheme.dsp_line_numbers;
  options.left_margin = scheme.dsp_left_print_margin;
  options.all_caps = scheme.dsp_all_caps;
  options.justify = false;
  options.conceal_redacted = false;
  options.form_fields = true;
  options.speaker_colors = true;
  return options;
}

LayoutOptions PaperOptions(const CEngDoc& document, const PrintSettings& settings,
                           bool multi_page) {
  LayoutOptions options;
  options.offset_elapsed = !HasVoiceData(document);
  const PageLayout& own = document.header().layout;
  options.layout = MakeReadable(multi_page ? MakeReducedLayout(own, settings) : own);
  options.max_text_width = GetEdgeOfPaper(options.layout);
  options.all_caps = options.layout.all_caps_print != 0;
  options.timecodes = settings.print_timecodes != 0;
  if (settings.draft_mode != 0) {
    options.comments = true;
    options.footers = false;
    options.box = false;
  }
  if (multi_page) {
    if (settings.multi_border != kOriginalBorders) options.box = false;
    if (settings.multi_sep_hf != 0) options.headers = options.footers = false;
    options.max_text_width = std::max(settings.mp_width_limit, kLeastTextWidth);
  }
  return options;
}

LayoutOptions PlainTextOptions(const CEngDoc& document, const AsciiOptions& style) {
  LayoutOptions options;
  options.offset_elapsed = !HasVoiceData(document);
  PageLayout& layout = options.layout = MakeReadable(document.header().layout);
  options.all_caps = layout.all_caps_print != 0 || style.force_all_caps != 0;
  options.headers = layout.numbered_header_lines > 0 || style.allow_headers != 0;
  options.footers = style.allow_footers != 0;
  options.box = false;
  options.line_numbers =
      static_cast<LayoutOptions::LineNumbers>(std::clamp(style.force_line_numbers, 0, 2));
  options.force_page_numbers = style.force_page_numbers != 0;
  options.number_half_lines = style.no_blank_lines != 0;
  options.timecodes = style.allow_timecodes != 0;
  options.page_number_format = style.page_number_format;
  if (!style.page_number_format.empty()) layout.page_number_format = style.page_number_format;

  if (style.force_left_margin >= 0) {
    const int left = style.force_left_margin * layout.twips_per_unit;
    const int moved = left - std::exchange(layout.left_offset, left);
    layout.page_number_column = std::max(layout.page_number_column + moved, 0);
    layout.time_margin = std::max(layout.time_margin + moved, 0);
  }
  if (options.timecodes) MakeRoomForTimes(layout, GetTimeLength(document));
  if (style.page_number_top_left != 0) layout.page_number_column = layout.page_number_row = 0;
  if (style.force_page_numbers == 2) {
    layout.page_number_row = -1;
    layout.line_number_margin += 4 * layout.twips_per_unit;
    MakeRoomForPageNumbers(layout, layout.page_number_format);
  }
  return options;
}

}  // namespace quorvex
