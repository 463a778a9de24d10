#pragma once

#include <Qt>
#include <functional>

class QWidget;

namespace quorvex {

class ChildFrame;

/// A bar at one edge of the view in every window of a kind of document, such as the ruler of a
/// transcript. If two bars are at the same edge, the one added first is nearer to the view.
struct WindowBar {
  Qt::Edge edge = Qt::TopEdge;
  /// Makes the bar. It is deleted before the window gives up its document.
  std::function<QWidget*(ChildFrame& window)> make;
  /// The user's setting that shows the bar; if it is empty, the bar is always shown.
  std::function<bool&()> setting = {};
  int command = 0;  ///< the command that switches the setting
  bool hides_in_full_screen = true;
};

}  // namespace quorvex
