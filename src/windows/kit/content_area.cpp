#include "windows/kit/content_area.h"

#include <QKeyEvent>
#include <algorithm>

namespace quorvex {

ContentArea::ContentArea(QWidget* parent) : QScrollArea(parent) {
  setWidgetResizable(true);
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::NoFocus);
}

QSize ContentArea::sizeHint() const {
  const QSize least = widget()->minimumSizeHint();
  const QSize size = widget()->sizeHint().expandedTo(least);
  if (!widget()->hasHeightForWidth()) return size;
  return {size.width(), std::max(least.height(), widget()->heightForWidth(size.width()))};
}

bool ContentArea::eventFilter(QObject* watched, QEvent* event) {
  if (watched == widget() && event->type() == QEvent::LayoutRequest) updateGeometry();
  return QScrollArea::eventFilter(watched, event);
}

/// Leaves the arrow keys and others that its controls don't use to the dialog. A scroll area would
/// scroll with them.
void ContentArea::keyPressEvent(QKeyEvent* event) { event->ignore(); }

}  // namespace quorvex
