#pragma once

#include <QRect>
#include <QWidget>

namespace quorvex {

class CMainFrame;

/// Where a window may open by itself: over neither words nor the newest strokes.
struct FreePlace {
  QRect room;
  Qt::Alignment corner;
};
/// Beside the page or, if that is narrower than the window, on the information bar above "Status",
/// which shows the same figures.
FreePlace FindFreePlace(CMainFrame& frame, int width);

/// Moves a window that has its size into its corner. One that is too high for the room begins at
/// its top.
void MoveTo(const FreePlace& place, QWidget& window);

}  // namespace quorvex
