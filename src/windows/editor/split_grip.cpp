#include "windows/editor/split_grip.h"

#include <QMouseEvent>
#include <QPainter>

#include "windows/kit/style.h"

namespace quorvex {

SplitGrip::SplitGrip(QWidget* parent) : QWidget(parent) {
  setCursor(Qt::SplitVCursor);
  setFixedHeight(9);
  setToolTip(tr("Drag down to see two places of the transcript"));
}

void SplitGrip::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  const QColor color = underMouse() ? AccentColor(palette()) : QuietColor(palette());
  painter.fillRect(QRect(2, height() / 2 - 1, width() - 4, 3), color);
}

void SplitGrip::mouseMoveEvent(QMouseEvent* event) {
  if (event->buttons() & Qt::LeftButton) emit Dragged(event->globalPosition().toPoint().y());
}

void SplitGrip::mouseDoubleClickEvent(QMouseEvent*) { emit DoubleClicked(); }

}  // namespace quorvex
