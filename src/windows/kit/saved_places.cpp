#include "windows/kit/saved_places.h"

#include <algorithm>

namespace quorvex {

void Restrain(DialogLayout& layout) {
  layout.zoom = std::clamp(layout.zoom, kLeastZoom, kMostZoom);
  layout.opacity = std::clamp(layout.opacity, kLeastOpacity, 10000);
  layout.width_scale = std::clamp(layout.width_scale, 10000, 100000);
  layout.height_scale = std::clamp(layout.height_scale, 10000, 100000);
}

int PlaceOnScreen(int saved, int screen) {
  constexpr int kMostOutside = 20;
  return saved < -kMostOutside || saved > screen - kMostOutside ? 0 : saved;
}

void MoveInside(QWidget& window, const QPoint& place) {
  window.move(place - (window.geometry().topLeft() - window.pos()));
}

QRect BelowTitleBar(const QRect& screen) {
  constexpr int kTitleBar = 30;
  return screen.adjusted(0, kTitleBar, 0, 0);
}

QRect MoveInside(QRect area, const QRect& screen) {
  area.moveRight(std::min(area.right(), screen.right()));
  area.moveBottom(std::min(area.bottom(), screen.bottom()));
  area.moveLeft(std::max(area.left(), screen.left()));
  area.moveTop(std::max(area.top(), screen.top()));
  return area;
}

QPoint PlaceBeside(const QRect& kept, const QSize& box, const QRect& screen) {
  constexpr int kDistance = 50;
  const int middle_x = screen.center().x() - box.width() / 2;
  const int middle_y = screen.center().y() - box.height() / 2;
  const QPoint places[] = {{middle_x, kept.top() - kDistance - box.height()},
                           {middle_x, kept.bottom() + kDistance},
                           {kept.right() + kDistance, middle_y},
                           {kept.left() - kDistance - box.width(), middle_y}};
  for (const QPoint& place : places) {
    if (screen.contains(QRect(place, box))) return place;
  }
  return screen.center() - QRect({}, box).center();
}

}  // namespace quorvex
