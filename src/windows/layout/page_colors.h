#pragma once

#include <QPalette>

#include "settings/values/color_scheme.h"

namespace quorvex {

/// The colours in which a window shows a page. If the system is dark, the page is dark too, unless
/// the user has chosen the page's colour. The user's other colours are kept if they can be read on
/// it.
ColorScheme GetPageColors(const ColorScheme& scheme, const QPalette& palette);

/// How well one colour can be seen on the other, from 1 to 21.
double GetContrast(Color a, Color b);

bool IsDark(const QColor& color);

}  // namespace quorvex
