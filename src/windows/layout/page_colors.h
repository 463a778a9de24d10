#pragma once

#include <QPalette>

#include "settings/values/color_scheme.h"

namespace quorvex {

/// The colours in which a window shows a page. A user who has chosen none gets dark pages where the
/// system is dark.
ColorScheme GetPageColors(const ColorScheme& scheme, const QPalette& palette);

bool IsDark(const QColor& color);

}  // namespace quorvex
