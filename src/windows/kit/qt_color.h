#pragma once

#include <QColor>

#include "settings/values/color_scheme.h"

namespace quorvex {

inline QColor ToQColor(Color color) {
  return QColor(static_cast<int>(color & 0xFF), static_cast<int>(color >> 8 & 0xFF),
                static_cast<int>(color >> 16 & 0xFF));
}

inline Color FromQColor(const QColor& color) {
  return static_cast<Color>(color.red() | color.green() << 8 | color.blue() << 16);
}

}  // namespace quorvex
