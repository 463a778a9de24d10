#include "document/model/header_limits.h"

#include <algorithm>

namespace quorvex {
namespace {

constexpr std::int32_t kMaxTwips = 60 * 1440;

template <typename Number>
struct Limit {
  Number PageLayout::*measure;
  Number low;
  Number high;
};

constexpr Limit<std::int32_t> kMeasures[] = {
    {&PageLayout::lines_per_page, 2, 1000},
    {&PageLayout::twips_per_unit, 10, 2880},
    {&PageLayout::page_length, 720, kMaxTwips},
    {&PageLayout::page_width, 720, kMaxTwips},
    {&PageLayout::top_margin, -kMaxTwips, kMaxTwips},
    {&PageLayout::header_margin, -kMaxTwips, kMaxTwips},
    {&PageLayout::footer_margin, -kMaxTwips, kMaxTwips},
    {&PageLayout::left_offset, -kMaxTwips, kMaxTwips},
    {&PageLayout::line_number_margin, -kMaxTwips, kMaxTwips},
    {&PageLayout::question_number_margin, -kMaxTwips, kMaxTwips},
    {&PageLayout::page_number_row, -kMaxTwips, kMaxTwips},
    {&PageLayout::page_number_column, -kMaxTwips, kMaxTwips},
    {&PageLayout::time_margin, -kMaxTwips, kMaxTwips},
    {&PageLayout::time_size, 0, 1000},
    {&PageLayout::time_start, -kLongestTime, kLongestTime},
    {&PageLayout::timecode_offset, -kLongestTime, kLongestTime},
    {&PageLayout::ms_per_second, 1, 1000000},
};

constexpr Limit<std::int16_t> kSmallMeasures[] = {
    {&PageLayout::line_height, 10, 14400},
    {&PageLayout::character_spacing, -1440, 1440},
};

template <typename Number>
void Correct(PageLayout& layout, const Limit<Number>& limit) {
  Number& measure = layout.*limit.measure;
  if (measure < limit.low || measure > limit.high) measure = PageLayout().*limit.measure;
}

void Clamp(std::int32_t& twips) { twips = std::clamp(twips, -kMaxTwips, kMaxTwips); }

}  // namespace

void CorrectMeasures(TranscriptHeader& header) {
  PageLayout& layout = header.layout;
  for (const auto& limit : kMeasures) Correct(layout, limit);
  for (const auto& limit : kSmallMeasures) Correct(layout, limit);
  // Each page has room for a line below its header.
  if (layout.numbered_header_lines < 0 ||
      layout.numbered_header_lines > (layout.lines_per_page - 1) / 2) {
    layout.numbered_header_lines = 0;
  }
  for (BoxLine& line : layout.box_lines) {
    for (std::int32_t* measure : {&line.x, &line.y, &line.length, &line.thickness}) Clamp(*measure);
  }
  for (PghFormatData& format : header.formats) {
    for (std::int32_t* measure : {&format.left, &format.right, &format.indent, &format.text}) {
      Clamp(*measure);
    }
    for (std::int32_t& column : format.tab_stops) Clamp(column);
    if (format.line_height < 0 || format.line_height > 14400) format.line_height = 0;
  }
  for (FontEntry& font : header.fonts) {
    font.height = std::clamp(font.height, -1000, 1000);
    font.weight = std::clamp(font.weight, 0, 1000);
    font.vertical = std::clamp(font.vertical, -1000, 1000);
  }
}

}  // namespace quorvex
