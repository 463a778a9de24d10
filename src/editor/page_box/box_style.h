#pragma once

#include <array>

#include "settings/values/page_layout.h"
#include "settings/values/text_box.h"

namespace quorvex {

/// The usual boxes, in the order of their names from str::kBoxNoBox on.
inline constexpr std::array<TextBoxLines, 9> kBoxPresets{{
    {},
    {.left = 1, .right = 1, .header = 1, .footer = 1},
    {.top = 1, .bottom = 1, .left = 1, .right = 1},
    {.left = 2, .right = 1},
    {.left = 2, .right = 1, .header = 1, .footer = 1},
    {.top = 1, .bottom = 1, .left = 2, .right = 1},
    {.top = 1, .bottom = 1, .left = 1, .right = 1, .header = 1},
    {.top = 1, .bottom = 1, .left = 1, .right = 1, .footer = 1},
    {.top = 1, .bottom = 1, .left = 1, .right = 1, .header = 1, .footer = 1},
}};

/// A line takes the place and the length of other lines that are less than a column away.
void SnapBoxLine(PageLayout& layout, int line);
/// All lines get the thickness and the separation of this one.
void LinkBoxLines(PageLayout& layout, int line);

}  // namespace quorvex
