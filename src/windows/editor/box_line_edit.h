#pragma once

#include "settings/values/page_layout.h"

namespace quorvex {

enum class BoxLineDirection { kAcross = 1, kDown = 2 };  // the values of BoxLine::orientation

/// Adds a line to the page's box, as long as the box is and an inch beside the line with the index
/// `like`. False when the box has as many lines as it can hold.
bool AddBoxLine(PageLayout& layout, int like, BoxLineDirection direction);
void RemoveBoxLine(PageLayout& layout, int line);

}  // namespace quorvex
