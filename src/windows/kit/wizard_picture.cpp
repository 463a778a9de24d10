#include "windows/kit/wizard_picture.h"

#include <QPainter>

#include "windows/kit/calm_style.h"
#include "windows/kit/style.h"

namespace quorvex {

QSize WizardPicture::sizeHint() const {
  const int unit = fontMetrics().height();
  return {unit * 6, unit * 16};
}

void WizardPicture::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  const QColor accent = AccentColor(palette());
  const QColor ground = Blend(palette().color(QPalette::Window), accent, 0.16);
  painter.setBrush(ground);
  painter.drawRoundedRect(rect(), 6, 6);

  // The writer is drawn on its side: two rows of keys with the asterisk between them, and the
  // vowels at the end.
  const double key = width() / 4.6;
  const double step = key * 1.3;
  const double top = (height() - 8 * step) / 2;
  const double left = (width() - 2 * key - key * 0.3) / 2;
  const auto draw = [&](double column, double row, double rows, double strength) {
    painter.setBrush(Blend(ground, accent, strength));
    painter.drawRoundedRect(
        QRectF(left + column * step, top + row * step, key, key + (rows - 1) * step), key / 3,
        key / 3);
  };
  for (int row = 0; row < 8; ++row) {
    if (row == 3) continue;
    draw(1, row, 1, row == 1 || row == 5 ? 1 : 0.45);
    draw(0, row, 1, row == 2 ? 1 : 0.45);
  }
  painter.setBrush(Blend(ground, accent, 0.7));
  painter.drawRoundedRect(QRectF(left, top + 3 * step, key + step, key), key / 3, key / 3);
}

}  // namespace quorvex
