#include "windows/writers/strokes/steno_button.h"

#include <QPainter>

namespace quorvex {
namespace {

constexpr int kTravel = 2;  ///< pixels by which a key moves when it is pressed
constexpr int kCornerRadius = 5;
constexpr int kMarkWidth = 4;
constexpr int kDarkestForBlackText = 63;
constexpr QColor kShadow(128, 128, 128);

/// Draws a rounded rectangle whose outline lies inside `place`, however wide the pen is.
void DrawRounded(QPainter& painter, const QRectF& place, const QPen& pen, const QColor& fill) {
  const qreal half = pen.widthF() / 2;
  painter.setPen(pen);
  painter.setBrush(fill);
  painter.drawRoundedRect(place.adjusted(half, half, -half, -half), kCornerRadius, kCornerRadius);
}

}  // namespace

CStenoButton::CStenoButton(QWidget* parent) : QAbstractButton(parent) {
  setFocusPolicy(Qt::NoFocus);
}

void CStenoButton::SetLook(int shade, KeyState state) {
  shade_ = shade;
  state_ = state;
  update();
}

void CStenoButton::paintEvent(QPaintEvent* /*event*/) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  DrawItem(painter);
}

void CStenoButton::DrawItem(QPainter& painter) const {
  const bool pressed = state_ == KeyState::kDown || state_ == KeyState::kWrong;
  QRectF face = rect().adjusted(0, 0, -kTravel, -kTravel);
  QRectF shadow = face.translated(kTravel, kTravel);
  if (pressed || isDown()) std::swap(face, shadow);

  DrawRounded(painter, shadow, QPen(kShadow), kShadow);
  DrawRounded(painter, face, Outline(), pressed ? Qt::cyan : QColor(shade_, shade_, shade_));
  painter.setPen(!pressed && shade_ < kDarkestForBlackText ? Qt::white : Qt::black);
  painter.drawText(face, Qt::AlignCenter | Qt::TextSingleLine, text());
}

QPen CStenoButton::Outline() const {
  if (state_ == KeyState::kMissed) return {Qt::green, kMarkWidth};
  if (state_ == KeyState::kWrong) return {Qt::red, kMarkWidth};
  return {Qt::black, 1};
}

}  // namespace quorvex
