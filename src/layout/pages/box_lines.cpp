#include "layout/pages/box_lines.h"

#include <cstdlib>

namespace quorvex {
namespace {

constexpr int kReach = 30;  ///< how far beside a line it can be caught
constexpr int kAcross = 1;
constexpr int kDown = 2;

}  // namespace

std::optional<HeldBoxLine> FindBoxLine(std::span<const Page> pages, int x, int y) {
  for (const Page& page : pages) {
    for (const PageRule& rule : page.rules) {
      if (rule.box_line < 0) continue;
      const PageRect& area = rule.area;
      const PageRect reach{area.left - kReach, page.top + area.top - kReach,
                           area.width + 2 * kReach, area.height + 2 * kReach};
      if (!reach.Contains(x, y)) continue;
      const bool far_end = area.width > area.height ? x > area.left + area.width / 2
                                                    : y > page.top + area.top + area.height / 2;
      return HeldBoxLine{rule.box_line, far_end};
    }
  }
  return std::nullopt;
}

void DragBoxLine(PageLayout& layout, const HeldBoxLine& held, int dx, int dy) {
  if (held.line < 0 || held.line >= static_cast<int>(layout.box_lines.size())) return;
  const BoxLine selected = layout.box_lines[static_cast<std::size_t>(held.line)];
  int held_x = selected.x;
  int held_y = selected.y;
  if (held.far_end) (selected.orientation == kAcross ? held_x : held_y) += selected.length;

  for (BoxLine& line : layout.box_lines) {
    const bool is_selected = &line == &layout.box_lines[static_cast<std::size_t>(held.line)];
    if (!is_selected && (line.floating || selected.floating)) continue;
    // A line moves with what it lies on and grows with what it ends at.
    const auto follow = [](int& across, int& along, int& length, int held_across, int held_along,
                           int move_across, int move_along) {
      if (along == held_along) {
        along += move_along;
        length -= move_along;
      } else if (along + length == held_along) {
        length += move_along;
      }
      if (across == held_across) across += move_across;
    };
    if (line.orientation == kAcross) {
      follow(line.y, line.x, line.length, held_y, held_x, dy, dx);
    } else if (line.orientation == kDown) {
      follow(line.x, line.y, line.length, held_x, held_y, dx, dy);
    }
  }
}

}  // namespace quorvex
