#include "windows/layout/page_colors.h"

#include <algorithm>

#include "windows/layout/page_painter.h"

namespace quorvex {
namespace {

/// The same hue with the lightness turned round and kept within limits.
Color TurnRound(Color color, float darkest, float lightest) {
  const QColor light = ToQColor(color).toHsl();
  const float lightness = std::clamp(1 - light.lightnessF(), darkest, lightest);
  const QColor dark =
      QColor::fromHslF(std::max(light.hslHueF(), 0.F), light.hslSaturationF() * 0.8F, lightness)
          .toRgb();
  return Rgb(static_cast<unsigned>(dark.red()), static_cast<unsigned>(dark.green()),
             static_cast<unsigned>(dark.blue()));
}

}  // namespace

bool IsDark(const QColor& color) { return color.lightness() < 128; }

ColorScheme GetPageColors(const ColorScheme& scheme, const QPalette& palette) {
  const bool chosen = scheme.color != kDefaultTextColors || scheme.back_color != kDefaultBackColors;
  ColorScheme colors = scheme;
  if (chosen || !IsDark(palette.color(QPalette::Window))) return colors;
  for (Color& color : colors.color) color = TurnRound(color, 0.76F, 0.92F);
  for (Color& color : colors.back_color) color = TurnRound(color, 0.12F, 0.28F);
  return colors;
}

}  // namespace quorvex
