#pragma once

#include <QRect>
#include <QWidget>

namespace quorvex {

class CMainFrame;

/// A place where a window may open by itself without covering words or the newest strokes.
struct FreePlace {
  QRect room;
  Qt::Alignment corner;
};
/// Finds a place beside the page. If that is narrower than the window, it is on the information
/// bar, but above the window "Status" if that is there; both show the same figures.
FreePlace FindFreePlace(CMainFrame& frame, int width);

/// Moves a window to its corner of the place. Its size must be set already. If it is higher than
/// the place, it begins at the top.
void MoveTo(const FreePlace& place, QWidget& window);

}  // namespace quorvex
