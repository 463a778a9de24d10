#include "layout/exports/text_page.h"

#include <algorithm>

namespace quorvex {

std::u16string& CImageFile::GetRow(int row) {
  const auto index = static_cast<std::size_t>(std::max(row, 0));
  if (index >= rows_.size()) rows_.resize(index + 1);
  return rows_[index];
}

void CImageFile::PutText(std::u16string_view text, int row, int column) {
  if (text.empty() || text == u" ") return;
  std::u16string& there = GetRow(row);
  const auto begin = static_cast<std::size_t>(std::max(column, 0));
  if (there.size() < begin) there.resize(begin, u' ');
  there.replace(begin, text.size(), text);
}

void CImageFile::AppendText(std::u16string_view text, int row) { GetRow(row) += text; }

namespace {

/// The column for a piece of text. Times at the right have a place of their own, but no word is
/// lost where a line reaches it. Two blanks tell whoever reads the file that they are no testimony.
int FindColumn(const CTextUnit& unit, const CImageFile& image, int row, int column_width) {
  const int column = unit.x / column_width;
  if (unit.kind != kTimeUnit || row >= std::ssize(image.rows())) return column;
  const std::u16string& there = image.rows()[static_cast<std::size_t>(row)];
  const auto begin = static_cast<std::size_t>(column);
  const std::size_t word = there.find_first_not_of(u' ', std::max<std::size_t>(begin, 2) - 2);
  if (word >= begin + unit.text.size()) return column;
  return static_cast<int>(there.find_last_not_of(u' ')) + 3;
}

}  // namespace

CImageFile MakeTextImage(const Page& page, int column_width, int row_height,
                         const std::function<std::u16string(const PageLine&)>& ending) {
  CImageFile image;
  const auto put = [&](const CTextUnit& unit, int row) {
    image.PutText(unit.text, row, FindColumn(unit, image, row, column_width));
  };
  int next_row = 0;
  for (const PageLine& line : page.lines) {
    const int row = std::max(next_row, (line.bottom() - column_width) / row_height);
    next_row = row + 1;
    for (const CTextUnit& unit : line.units) {
      // The number of a line that spacing leaves out stands above the text.
      put(unit, row - std::max(line.bottom() - unit.y, 0) / row_height);
    }
    if (ending && line.kind == LineKind::kText) image.AppendText(ending(line), row);
  }
  if (const auto& number = page.page_number) {
    put(*number, std::max(number->y - column_width, 0) / row_height);
  }
  return image;
}

}  // namespace quorvex
