#include "settings/values/display_choices.h"

#include <algorithm>

namespace quorvex {
namespace {

constexpr int kZoomStep = 10;
constexpr int kLargestZoom = 1000;
constexpr int kHeightAtFullSize = 14;
constexpr int kFullPageBreaks = 2;

}  // namespace

void SetZoomPercent(ColorScheme& scheme, int percent) {
  scheme.zoom = std::clamp(percent, 1, kLargestZoom);
  scheme.zoom_type = 0;
}

void ZoomSchemeIn(ColorScheme& scheme) { SetZoomPercent(scheme, scheme.zoom + kZoomStep); }

void ZoomSchemeOut(ColorScheme& scheme) {
  SetZoomPercent(scheme, scheme.zoom > kZoomStep ? scheme.zoom - kZoomStep : scheme.zoom);
}

FontEntry GetEditingFont(const ColorScheme& scheme) {
  if (scheme.dsp_font.height != 0) return scheme.dsp_font;
  return {.face = "Courier New", .height = -kHeightAtFullSize * scheme.zoom / 100};
}

void SetEditingFont(ColorScheme& scheme, const FontEntry& font) {
  scheme.dsp_font = font;
  scheme.zoom = std::min(std::abs(font.height) * 100 / kHeightAtFullSize, kLargestZoom);
}

void MatchPrintout(ColorScheme& scheme) {
  scheme.dsp_all_caps = scheme.dsp_prt_cmds = false;
  scheme.dsp_left_print_margin = scheme.dsp_line_numbers = scheme.dsp_spacing = true;
  scheme.page_breaks = kFullPageBreaks;
  scheme.dsp_font = {};
}

}  // namespace quorvex
