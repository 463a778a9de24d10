#include "settings/values/box_places.h"

#include <algorithm>

namespace quorvex {
namespace {

constexpr int kGap = 144;  ///< between text and box; line numbers stand outside

// The space in twips that letters of twelve points need above and below their base line, and the
// height of a row.
constexpr int kAscent = 170;
constexpr int kDescent = 60;
constexpr int kRow = 260;
constexpr int kRule = 15;

/// The top line goes below the page number if that stands above everything else.
int FindTop(const PageLayout& layout) {
  const int first_line = layout.top_margin + layout.line_height - kAscent;
  const int usual = first_line - layout.line_height / 2;
  const int number = layout.page_number_row;
  if (number < 0 || number > first_line + kAscent) return std::max(usual, 0);
  constexpr int kLeastRoom = 40;
  const int below_number = number + kRow;
  return below_number + kLeastRoom <= first_line ? std::max(usual, (below_number + first_line) / 2)
                                                 : std::clamp(usual, 0, number);
}

int CountFooterLines(const std::string& text) {
  return text.empty() ? 0 : static_cast<int>(std::ranges::count(text, '\n')) + 1;
}

/// The bottom line leaves room for a header and a footer of two lines, unless the page ends before.
int FindBottom(const PageLayout& layout, int last_line) {
  constexpr int kPaperEdge = 360;
  const int height = layout.line_height;
  const int footer_lines = CountFooterLines(layout.footer_text);
  const int needed = last_line + height + layout.footer_margin + footer_lines * height + kDescent;
  const int with_room = needed + height * (1 + std::max(2 - footer_lines, 0)) + height / 4;
  return std::clamp(layout.page_length - kPaperEdge, needed, with_room);
}

}  // namespace

BoxPlaces GetBoxPlaces(const PageLayout& layout, const std::vector<PghFormatData>& formats) {
  const int text_left = layout.left_offset + layout.line_number_margin;
  const int text_width =
      formats.size() > kQuestionFormat
          ? CPghFormat(formats[kQuestionFormat], layout.twips_per_unit).GetMargin2(true)
          : layout.page_width - text_left;
  const int height = layout.line_height;
  const int text_top = layout.top_margin + layout.header_margin;
  // Double-spaced text leaves half a line below its last one.
  const int steps = layout.military ? layout.lines_per_page : layout.lines_per_page - 1;
  const int last_line = text_top + steps * height;

  // Halfway between the end of a header and the beginning of text that has none. Where that is too
  // narrow for a line, it goes below the header.
  const auto between = [height](int end, int begin) {
    return (end + kDescent + begin + height - kAscent - kRule) / 2;
  };
  const bool fits_header = layout.header_margin >= kAscent + kDescent + kRule;
  const bool fits_footer = layout.footer_margin >= kAscent + kDescent + kRule;
  const int below_header = layout.top_margin + height;
  const int below_text = last_line + (fits_footer ? height : 0);
  return {.left = text_left - kGap,
          .right = text_left + text_width + kGap,
          .top = FindTop(layout),
          .header = between(below_header, text_top + (fits_header ? 0 : height)),
          .footer = between(below_text, last_line + layout.footer_margin),
          .bottom = FindBottom(layout, last_line)};
}

void MoveBoxAlong(PageLayout& layout, const PageLayout& before,
                  const std::vector<PghFormatData>& formats) {
  const BoxPlaces old_places = GetBoxPlaces(before, formats);
  const BoxPlaces places = GetBoxPlaces(layout, formats);
  const auto move = [&](int place, std::initializer_list<int BoxPlaces::*> choices) {
    for (const auto choice : choices) {
      if (place == old_places.*choice) return places.*choice;
    }
    return place;
  };
  const auto move_across = [&](int x) { return move(x, {&BoxPlaces::left, &BoxPlaces::right}); };
  const auto move_down = [&](int y) {
    return move(y, {&BoxPlaces::top, &BoxPlaces::header, &BoxPlaces::footer, &BoxPlaces::bottom});
  };
  for (BoxLine& line : layout.box_lines) {
    constexpr int kAcross = 1;
    if (line.orientation == 0) continue;
    const int end = line.orientation == kAcross ? move_across(line.x + line.length)
                                                : move_down(line.y + line.length);
    line.x = move_across(line.x);
    line.y = move_down(line.y);
    line.length = end - (line.orientation == kAcross ? line.x : line.y);
  }
}

}  // namespace quorvex
