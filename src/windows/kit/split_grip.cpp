#include "windows/kit/split_grip.h"

#include <QMouseEvent>
#include <QPainter>

#include "windows/kit/style.h"

namespace quorvex {

SplitGrip::SplitGrip(QWidget* parent, Qt::Orientation bar)
    : QWidget(parent), is_vertical_(bar == Qt::Vertical) {
  constexpr int kThickness = 9;
  setCursor(is_vertical_ ? Qt::SplitVCursor : Qt::SplitHCursor);
  is_vertical_ ? setFixedHeight(kThickness) : setFixedWidth(kThickness);
  setToolTip(is_vertical_ ? tr("Drag down to see two places") : tr("Drag right to see two places"));
}

void SplitGrip::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  const QColor color = underMouse() ? AccentColor(palette()) : QuietColor(palette());
  painter.fillRect(is_vertical_ ? QRect(2, height() / 2 - 1, width() - 4, 3)
                                : QRect(width() / 2 - 1, 2, 3, height() - 4),
                   color);
}

void SplitGrip::mouseMoveEvent(QMouseEvent* event) {
  const QPoint place = event->globalPosition().toPoint();
  if (event->buttons() & Qt::LeftButton) emit Dragged(is_vertical_ ? place.y() : place.x());
}

void SplitGrip::mouseDoubleClickEvent(QMouseEvent*) { emit DoubleClicked(); }

}  // namespace quorvex
