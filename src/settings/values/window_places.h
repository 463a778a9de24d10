#pragma once

#include <cstdint>

namespace quorvex {

/// The stored place of a window. A length of 0 means that none is stored.
struct WindowPlacement {
  std::int32_t length = 0;
  std::int32_t show = 0;
  std::int32_t left = 0;
  std::int32_t top = 0;
  std::int32_t right = 0;
  std::int32_t bottom = 0;

  bool operator==(const WindowPlacement&) const = default;
};

/// A rectangle on the screen; empty when nothing is stored.
struct WindowRect {
  std::int32_t left = 0;
  std::int32_t top = 0;
  std::int32_t right = 0;
  std::int32_t bottom = 0;

  bool IsEmpty() const { return right <= left || bottom <= top; }
  bool operator==(const WindowRect&) const = default;
};

/// How the user left a dialog. Zoom, opacity and scales are in hundredths of a percent.
struct DialogLayout {
  std::int32_t anchored = 0;
  std::int32_t transparent = 1;
  std::int32_t show_all = 1;
  std::int32_t opacity = 10000;
  std::int32_t zoom = 10000;
  std::int32_t left = 0;
  std::int32_t top = 0;
  std::int32_t width_scale = 10000;
  std::int32_t height_scale = 10000;

  bool operator==(const DialogLayout&) const = default;
};

}  // namespace quorvex
