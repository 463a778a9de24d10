#include "windows/settings/format/page_sketch.h"

#include <QPainter>

#include "windows/kit/style.h"

namespace quorvex {
namespace {

// Places in the drawing, which has a scale of its own and wider margins than a real page.
constexpr QRectF kPaper(0, 0, 170, 220);
constexpr double kRim = 6;
constexpr double kNumbersLeft = 42;
constexpr double kTextLeft = 60;
constexpr double kTextRight = 156;
constexpr double kHeaderRow = 34;
constexpr double kFirstRow = 58;
constexpr double kRowDistance = 18;
constexpr int kRows = 8;
constexpr double kLastRow = kFirstRow + (kRows - 1) * kRowDistance;
constexpr double kFooterRow = 206;
constexpr double kCharacter = 8;
constexpr QPointF kPageNumber(148, 20);

/// The line for each PageMeasure.
constexpr QLineF kReaches[] = {
    {108, 0, 108, kPaper.bottom()},
    {0, 121, kPaper.right(), 121},
    {90, 0, 90, kHeaderRow},
    {90, kHeaderRow, 90, kFirstRow},
    {90, kLastRow, 90, kFooterRow},
    {108, kFirstRow + kRowDistance, 108, kFirstRow + 2 * kRowDistance},
    {kTextLeft + 4 * kCharacter, 103, kTextLeft + 5 * kCharacter, 103},
    {0, 103, kNumbersLeft, 103},
    {kNumbersLeft, 103, kTextLeft, 103},
    {kPageNumber.x() - kRim, 0, kPageNumber.x() - kRim, kPageNumber.y()},
    {0, kPageNumber.y(), kPageNumber.x(), kPageNumber.y()},
    {0, kFirstRow + kRim, 12, kFirstRow + kRim},
    {0, 139, 28, 139},
};

void DrawWords(QPainter& painter, double row, double left, double right) {
  for (double x = left; x < right; x += kCharacter) {
    painter.fillRect(QRectF(x, row - 3, kCharacter - 2, 6), Qt::lightGray);
  }
}

void DrawPage(QPainter& painter) {
  painter.setPen(Qt::gray);
  painter.setBrush(Qt::white);
  painter.drawRect(kPaper);
  QFont small = painter.font();
  small.setPixelSize(9);
  painter.setFont(small);
  painter.setPen(Qt::darkGray);
  const QPointF to_baseline(0, 3);
  for (int row = 0; row < kRows; ++row) {
    const double y = kFirstRow + row * kRowDistance;
    painter.drawText(QPointF(kNumbersLeft, y) + to_baseline, QString::number(row + 1));
    DrawWords(painter, y, kTextLeft, kTextRight);
  }
  DrawWords(painter, kHeaderRow, kTextLeft, kTextLeft + 6 * kCharacter);
  DrawWords(painter, kFooterRow, kTextLeft, kTextLeft + 6 * kCharacter);
  painter.drawText(kPageNumber + to_baseline, "12");
  painter.drawText(QPointF(12, kFirstRow) + to_baseline, "9:30");
  painter.drawText(QPointF(28, kFirstRow + 4 * kRowDistance) + to_baseline, "7");
}

void DrawReach(QPainter& painter, const QLineF& reach, const QColor& color) {
  painter.setPen(QPen(color, 2));
  painter.drawLine(reach);
  const QPointF across = reach.dx() == 0 ? QPointF(4, 0) : QPointF(0, 4);
  for (const QPointF& end : {reach.p1(), reach.p2()}) painter.drawLine(end - across, end + across);
}

}  // namespace

void PageSketch::ShowMeasure(PageMeasure measure) {
  measure_ = measure;
  update();
}

void PageSketch::paintEvent(QPaintEvent*) {
  const QRectF whole = kPaper.adjusted(-kRim, -kRim, kRim, kRim);
  const double scale = std::min(width() / whole.width(), height() / whole.height());
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(QRectF(rect()).center());
  painter.scale(scale, scale);
  painter.translate(-whole.center());
  DrawPage(painter);
  DrawReach(painter, kReaches[static_cast<int>(measure_)], WarningColor(palette()));
}

}  // namespace quorvex
