#pragma once

#include "settings/values/page_layout.h"

namespace quorvex {

enum class BoxLineDirection { kAcross = 1, kDown = 2 };  // as BoxLine::orientation

/// Adds a line to the page's box, an inch beside the one it is like, as long as the box is. False
/// when there are as many as there can be.
bool AddBoxLine(PageLayout& layout, int like, BoxLineDirection direction);
void RemoveBoxLine(PageLayout& layout, int line);

}  // namespace quorvex
