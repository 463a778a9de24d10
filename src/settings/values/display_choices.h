#pragma once

#include "settings/values/color_scheme.h"

namespace quorvex {

// Choices of the user that change several values of a scheme at once.

/// Sets the zoom to a percentage, even if it followed the width of text or page before.
void SetZoomPercent(ColorScheme& scheme, int percent);
void ZoomSchemeIn(ColorScheme& scheme);
void ZoomSchemeOut(ColorScheme& scheme);

/// The editing font; without one, a font of the size that the zoom gives.
FontEntry GetEditingFont(const ColorScheme& scheme);
/// Sets the editing font, and the zoom to match its size.
void SetEditingFont(ColorScheme& scheme, const FontEntry& font);

/// Makes the window show pages as they are printed.
void MatchPrintout(ColorScheme& scheme);

}  // namespace quorvex
