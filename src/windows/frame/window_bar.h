#pragma once

#include <Qt>
#include <functional>

class QWidget;

namespace quorvex {

class ChildFrame;

/// A bar that every window of a kind of document has at an edge of its view, such as the ruler or
/// the steno notes of a transcript. Of two at an edge, the one added first stands nearer the view.
struct WindowBar {
  Qt::Edge edge = Qt::TopEdge;
  /// The bar is deleted before the window lets go of its document.
  std::function<QWidget*(ChildFrame& window)> make;
  /// The user's setting that shows it; without one it is always there.
  std::function<bool&()> setting = {};
  int command = 0;  ///< that switches the setting
  bool hides_in_full_screen = true;
};

}  // namespace quorvex
