#pragma once

#include <string_view>
#include <vector>

#include "interchange/text/page_lines.h"

namespace quorvex {

/// Pages without line numbers have titles where the same words stand at the head or foot of nearly
/// all. These lines become empty.
void DropTitlesOfUnnumberedPages(std::vector<ForeignLine>& lines);

/// Whether all lines without a number are titles at the head or foot of numbered pages. Within a
/// page, or where they don't come back on others, they may be testimony.
bool HasRunningTitles(std::u16string_view text);

}  // namespace quorvex
