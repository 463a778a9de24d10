#include "settings/values/text_box.h"

#include "settings/values/box_places.h"

namespace quorvex {

namespace {

constexpr int kThickness = 15;
constexpr int kSeparation = 45;

}  // namespace

void SplitTextToLines(PageLayout& layout, const std::vector<PghFormatData>& formats,
                      const TextBoxLines& lines) {
  const auto [left, right, top, header, footer, bottom] = GetBoxPlaces(layout, formats);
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
  // Without a top or bottom line, the sides end at the header's or footer's line.
  const int from = !lines.top && lines.header ? header : top;
  const int to = !lines.bottom && lines.footer ? footer : bottom;
  add(kDown, lines.left, left, from, to - from);
  add(kDown, lines.right, right, from, to - from);
}

}  // namespace quorvex
