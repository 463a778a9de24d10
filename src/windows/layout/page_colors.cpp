#include "windows/layout/page_colors.h"

#include <algorithm>
#include <cmath>

#include "windows/kit/qt_color.h"

namespace quorvex {
namespace {

/// The least contrast between text and its background.
constexpr double kReadable = 4.5;

double GetLuminance(Color color) {
  const QColor c = ToQColor(color);
  const auto linear = [](double part) {
    return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * linear(c.redF()) + 0.7152 * linear(c.greenF()) + 0.0722 * linear(c.blueF());
}

/// The same hue with the opposite lightness, kept between the limits.
Color TurnRound(Color color, float darkest, float lightest) {
  const QColor light = ToQColor(color).toHsl();
  const float lightness = std::clamp(1 - light.lightnessF(), darkest, lightest);
  return FromQColor(
      QColor::fromHslF(std::max(light.hslHueF(), 0.F), light.hslSaturationF() * 0.8F, lightness)
          .toRgb());
}

Color MakeReadable(Color text, Color ground) {
  float lightness = 0.76F;
  Color turned = TurnRound(text, lightness, 0.92F);
  while (GetContrast(turned, ground) < kReadable && lightness < 0.92F) {
    lightness += 0.04F;
    turned = TurnRound(text, lightness, 0.92F);
  }
  return turned;
}

}  // namespace

bool IsDark(const QColor& color) { return color.lightness() < 128; }

double GetContrast(Color a, Color b) {
  constexpr double kGlare = 0.05;
  const auto [dark, light] = std::minmax({GetLuminance(a), GetLuminance(b)});
  return (light + kGlare) / (dark + kGlare);
}

ColorScheme GetPageColors(const ColorScheme& scheme, const QPalette& palette) {
  const auto has_own_ground = [&scheme](ColorNumber number) {
    return scheme.back_color[number] != kDefaultBackColors[number];
  };
  if (has_own_ground(kColorPage) || has_own_ground(kColorText) ||
      !IsDark(palette.color(QPalette::Window))) {
    return scheme;
  }
  ColorScheme colors = scheme;
  for (std::size_t i = 0; i < colors.color.size(); ++i) {
    Color& text = colors.color[i];
    Color& ground = colors.back_color[i];
    ground = TurnRound(ground, 0.12F, 0.28F);
    const bool is_chosen = text != kDefaultTextColors[i];
    if (!is_chosen || GetContrast(text, ground) < kReadable) text = MakeReadable(text, ground);
  }
  return colors;
}

}  // namespace quorvex
