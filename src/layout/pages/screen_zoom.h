#pragma once

#include "settings/values/color_scheme.h"
#include "settings/values/page_layout.h"

namespace quorvex {

/// Pixels an inch for a window of this size in pixels. A percentage is the same number.
int GetZoom(const ColorScheme& scheme, const PageLayout& layout, int window_width,
            int window_height);

/// A window slides to its new first line in frames of 20 milliseconds. How far the picture still is
/// from its place, of `distance`, in frame 0 to 10; the last one is 0.
inline constexpr int kScrollFrames = 11;
inline constexpr int kScrollFrameMs = 20;
constexpr int GetScrollOffset(int frame, int distance) {
  const int left = kScrollFrames - 1 - frame;
  return left * left * distance / 100;
}

}  // namespace quorvex
