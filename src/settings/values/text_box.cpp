#include "settings/values/text_box.h"

#include <algorithm>

namespace quorvex {

namespace {

constexpr int kThickness = 15;
constexpr int kSeparation = 45;
constexpr int kGap = 144;  ///< between text and box; line numbers stand outside

}  // namespace

void SplitTextToLines(PageLayout& layout, const std::vector<PghFormatData>& formats,
                      const TextBoxLines& lines) {
  const int text_left = layout.left_offset + layout.line_number_margin;
  const int text_width =
      formats.size() > kQuestionFormat
          ? CPghFormat(formats[kQuestionFormat], layout.twips_per_unit).GetMargin2(true)
          : layout.page_width - text_left;
  const int left = text_left - kGap;
  const int right = text_left + text_width + kGap;
  const int top = std::min(layout.top_margin, layout.page_number_row) - layout.line_height / 2;
  const int header = layout.top_margin + layout.header_margin;
  const int footer = header + layout.lines_per_page * layout.line_height;
  const auto& text = layout.footer_text;
  const auto footer_lines =
      text.empty() ? 0 : static_cast<int>(std::count(text.begin(), text.end(), '\n')) + 1;
  // Letters hang below what they stand on. Double-spaced text leaves half a line there anyway.
  const int below = footer_lines > 0 || layout.military ? layout.line_height / 4 : 0;
  const int bottom = footer + layout.footer_margin + footer_lines * layout.line_height + below;

  layout.box_lines = {};
  auto next = layout.box_lines.begin();
  const auto add = [&](int kind, int style, int x, int y, int length) {
    if (style == 0) return;
    *next++ = {x,
               y,
               length,
               kThickness,
               static_cast<std::uint8_t>(kind),
               static_cast<std::uint8_t>(style),
               kSeparation,
               0};
  };
  constexpr int kAcross = 1;
  constexpr int kDown = 2;
  add(kAcross, lines.top, left, top, right - left);
  add(kAcross, lines.header, left, header, right - left);
  add(kAcross, lines.footer, left, footer, right - left);
  add(kAcross, lines.bottom, left, bottom, right - left);
  // The sides of a short box end at its corners.
  const int from = !lines.top && lines.header ? header : top;
  const int to = !lines.bottom && lines.footer ? footer : bottom;
  add(kDown, lines.left, left, from, to - from);
  add(kDown, lines.right, right, from, to - from);
}

}  // namespace quorvex
