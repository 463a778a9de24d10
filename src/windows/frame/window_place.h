#pragma once

#include <QWidget>

#include "settings/values/window_places.h"
#include "windows/kit/saved_places.h"

namespace quorvex {

// A document window is only placed, and its place stored, while it neither fills the main window
// nor is minimised.

inline void TakePlace(QWidget& window, const WindowPlacement& place) {
  if (place.length == 0 || window.isMaximized()) return;
  QRect kept(QPoint(place.left, place.top), QPoint(place.right - 1, place.bottom - 1));
  // If the main window is smaller than before, the window is moved inside it.
  const QSize area = window.parentWidget()->size();
  kept.moveTo(PlaceOnScreen(kept.left(), area.width()), PlaceOnScreen(kept.top(), area.height()));
  window.setGeometry(kept);
}

inline void KeepPlace(const QWidget& window, WindowPlacement& kept) {
  if (window.isMaximized() || window.isMinimized()) return;
  const QRect place = window.geometry();
  kept = {sizeof(WindowPlacement), 1, place.left(), place.top(), place.right() + 1,
          place.bottom() + 1};
}

}  // namespace quorvex
