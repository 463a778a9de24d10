#pragma once

#include <QRect>
#include <QWidget>

#include "settings/values/window_places.h"

namespace quorvex {

// Sense in what user files say about dialogs: values beyond these limits would give a dialog that
// can't be seen or left.

inline constexpr int kLeastZoom = 3000;
inline constexpr int kMostZoom = 30000;
inline constexpr int kLeastOpacity = 1000;

void Restrain(DialogLayout& layout);

/// Where a dialog opens that stood at `saved`, on a screen of that width or height: one that would
/// lie outside comes back to the edge.
int PlaceOnScreen(int saved, int screen);

/// Where the inside of a window stands, without its frame. Before a window is shown for the first
/// time its place is taken for that, so one that kept its frame's would climb with every start.
void MoveInside(QWidget& window, const QPoint& place);

/// The part of a screen in which a new window may lie. Until the window manager has told of its
/// frame, the place that a window asks for may be taken for that of its inside.
QRect BelowTitleBar(const QRect& screen);

/// The same area moved as little as it takes to lie within the screen.
QRect MoveInside(QRect area, const QRect& screen);

/// Where a box covers nothing of `kept`, such as the caret of a transcript: above it if there is
/// room, else below, else beside it.
QPoint PlaceBeside(const QRect& kept, const QSize& box, const QRect& screen);

}  // namespace quorvex
