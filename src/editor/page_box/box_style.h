#pragma once

#include <array>

#include "settings/values/page_layout.h"
#include "settings/values/text_box.h"

namespace quorvex {

/// The usual boxes around a page. Their names are the strings from str::kBoxNoBox on, in the same
/// order.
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

/// Aligns a line with others of the box whose place or length differs by less than a column.
void SnapBoxLine(PageLayout& layout, int line);
/// Gives all lines the thickness and separation of this one.
void LinkBoxLines(PageLayout& layout, int line);

}  // namespace quorvex
