#pragma once

#include "settings/values/color_scheme.h"

namespace quorvex {

// Choices of the user that change several values of a scheme at once.

/// Sets the zoom in percent, whatever it followed before.
void SetZoomPercent(ColorScheme& scheme, int percent);
void ZoomSchemeIn(ColorScheme& scheme);
void ZoomSchemeOut(ColorScheme& scheme);

/// The editing font; without one, a font of the size that the zoom gives.
FontEntry GetEditingFont(const ColorScheme& scheme);
/// Sets the editing font. The zoom follows its size.
void SetEditingFont(ColorScheme& scheme, const FontEntry& font);

/// The screen shows what the printer would.
void MatchPrintout(ColorScheme& scheme);

}  // namespace quorvex
