#include "windows/frame/workspace.h"

#include <QPainter>
#include <QSvgRenderer>

#include "windows/kit/calm_style.h"

namespace quorvex {

Workspace::Workspace(QWidget* parent) : QMdiArea(parent) {
  setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  setActivationOrder(QMdiArea::ActivationHistoryOrder);
}

void Workspace::paintEvent(QPaintEvent*) {
  QPainter painter(viewport());
  const QPalette& colors = palette();
  painter.fillRect(viewport()->rect(),
                   Blend(colors.color(QPalette::Window), colors.color(QPalette::WindowText), 0.06));
  QSvgRenderer emblem(QStringLiteral(":/emblem.svg"));
  QRectF place(QPointF(), emblem.defaultSize());
  place.moveCenter(QRectF(viewport()->rect()).center());
  painter.setOpacity(0.5);
  emblem.render(&painter, place);
}

}  // namespace quorvex
