#pragma once

#include <QPalette>

#include "settings/values/color_scheme.h"

namespace quorvex {

/// The colours in which a window shows a page. Where the system is dark, the page is too, unless
/// the user has chosen its ground. His other colours stay if they can be read there.
ColorScheme GetPageColors(const ColorScheme& scheme, const QPalette& palette);

/// From 1 to 21: how well one is seen on the other.
double GetContrast(Color a, Color b);

bool IsDark(const QColor& color);

}  // namespace quorvex
