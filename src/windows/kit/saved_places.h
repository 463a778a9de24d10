#pragma once

#include <QRect>
#include <QWidget>

#include "settings/values/window_places.h"

namespace quorvex {

// User files may hold any values for the places of dialogs. These functions keep them within
// limits, so that no dialog opens where it can't be seen or closed.

inline constexpr int kLeastZoom = 3000;
inline constexpr int kMostZoom = 30000;
inline constexpr int kLeastOpacity = 1000;

void Restrain(DialogLayout& layout);

/// Where a dialog opens, in one dimension, if it was saved at `saved` and the screen is this large.
/// If that is outside the screen, it is moved to the edge.
int PlaceOnScreen(int saved, int screen);

/// Moves a window so that its inside, without the frame, is at `place`. Before a window is shown
/// for the first time, `move` is taken to mean the inside. If places were saved with the frame, the
/// window would move up a little at every start.
void MoveInside(QWidget& window, const QPoint& place);

/// The part of a screen in which a new window can be placed. It leaves room for a title bar at the
/// top: until the window manager has reported the frame, the place of a window may be taken for
/// that of its inside.
QRect BelowTitleBar(const QRect& screen);

/// The area, moved as little as necessary to be inside the screen.
QRect MoveInside(QRect area, const QRect& screen);

/// Where to put a box so that it doesn't cover `kept`, such as the caret of a transcript: above it
/// if there is room, otherwise below or beside it.
QPoint PlaceBeside(const QRect& kept, const QSize& box, const QRect& screen);

}  // namespace quorvex
