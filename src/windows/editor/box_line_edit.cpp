#include "windows/editor/box_line_edit.h"

#include <algorithm>

#include "settings/values/page_measures.h"

namespace quorvex {

bool AddBoxLine(PageLayout& layout, int like, BoxLineDirection direction) {
  auto& lines = layout.box_lines;
  const auto free = std::find_if(lines.begin(), lines.end(),
                                 [](const BoxLine& line) { return line.orientation == 0; });
  if (free == lines.end()) return false;
  const bool is_across = direction == BoxLineDirection::kAcross;
  const auto along = is_across ? &BoxLine::x : &BoxLine::y;
  const auto across = is_across ? &BoxLine::y : &BoxLine::x;

  BoxLine line = lines.at(static_cast<std::size_t>(like));
  line.orientation = static_cast<std::uint8_t>(direction);
  line.length = 0;
  for (const BoxLine& other : lines) {
    if (other.orientation == line.orientation) {
      const int end = other.*along + other.length;
      line.*along = std::min(line.*along, other.*along);
      if (end > line.*along + line.length) line.length = other.length;
      if (line.*across == other.*across) line.*across += kTwipsPerInch;
    } else if (other.orientation != 0 && other.*along > line.*along + line.length) {
      line.length = other.*along - line.*along;
    }
  }
  *free = line;
  return true;
}

void RemoveBoxLine(PageLayout& layout, int line) {
  auto& lines = layout.box_lines;
  std::move(lines.begin() + line + 1, lines.end(), lines.begin() + line);
  lines.back() = {};
}

}  // namespace quorvex
