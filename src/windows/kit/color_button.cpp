#include "windows/kit/color_button.h"

#include <QColorDialog>
#include <QPainter>

#include "windows/kit/qt_color.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {

ColorButton::ColorButton(QWidget* parent) : QPushButton(parent) {
  ShowSample();
  connect(this, &QPushButton::clicked, this, &ColorButton::Choose);
}

void ColorButton::SetColor(Color color) {
  if (color == color_) return;
  color_ = color;
  ShowSample();
  emit ColorChanged();
}

void ColorButton::Choose() {
  QColorDialog dialog(ToQColor(color_), this);
  if (RunDialog(dialog)) SetColor(FromQColor(dialog.selectedColor()));
}

void ColorButton::ShowSample() {
  constexpr int kSide = 64;  // pixels; large enough for every zoom
  constexpr int kRim = 4;
  QPixmap sample(kSide, kSide);
  sample.fill(Qt::gray);
  QPainter(&sample).fillRect(sample.rect().adjusted(kRim, kRim, -kRim, -kRim), ToQColor(color_));
  setIcon(sample);
}

}  // namespace quorvex
