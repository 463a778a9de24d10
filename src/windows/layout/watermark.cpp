#include "windows/layout/watermark.h"

#include <QFont>
#include <QFontMetricsF>
#include <QPainter>
#include <QtMath>
#include <algorithm>
#include <cmath>

#include "layout/print/sheet.h"

namespace quorvex {

namespace {

/// The greatest length that a line of text can have at the watermark's angle without leaving the
/// paper.
double RoomOnPaper(const PrintSettings& settings, QSize paper) {
  const double angle = qDegreesToRadians(static_cast<double>(settings.wm_angle));
  const double across = std::cos(angle);
  const int width =
      (across < 0 ? settings.wm_x_pos : paper.width() - settings.wm_x_pos) - kPaperEdge;
  return std::min(width / std::abs(across), paper.height() / std::abs(std::sin(angle)));
}

}  // namespace

void PaintWatermark(QPainter& painter, const PrintSettings& settings, QSize paper) {
  const bool wanted = settings.force_watermark != 0 || settings.draft_mode != 0;
  const int darkness = wanted ? std::clamp(settings.wm_percent, 0, 100) : 0;
  const QString text = QString::fromStdU16String(settings.wm_text);
  if (darkness == 0 || text.isEmpty()) return;

  QFont font(QString::fromStdU16String(settings.wm_font));
  font.setPixelSize(std::max(std::abs(settings.wm_height), 1));
  if (settings.wm_height > 0) {
    // In the settings, a positive height means that of the whole line, a negative one that of the
    // letters.
    const double share = font.pixelSize() / std::max(QFontMetricsF(font).height(), 1.0);
    font.setPixelSize(std::max(qRound(settings.wm_height * share), 1));
  }
  if (settings.wm_bold > 0) {
    font.setWeight(static_cast<QFont::Weight>(std::min(settings.wm_bold, 1000)));
  }
  if (settings.wm_width > 0) {
    const double own = QFontMetricsF(font).averageCharWidth();
    font.setStretch(std::clamp(static_cast<int>(100 * settings.wm_width / own), 20, 400));
  }
  const double length = QFontMetricsF(font).horizontalAdvance(text);
  const double room = RoomOnPaper(settings, paper);
  if (room > 0 && length > room) {
    font.setPixelSize(std::max(static_cast<int>(font.pixelSize() * room / length), 1));
  }
  const int grey = (100 - darkness) * 255 / 100;
  painter.save();
  painter.setFont(font);
  painter.setPen(QColor(grey, grey, grey));
  const double ascent = QFontMetricsF(font).ascent();
  const int repetitions = std::clamp(settings.wm_repeat, 0, 1000);
  for (int i = 0; i <= repetitions; ++i) {
    painter.save();
    painter.translate(settings.wm_x_pos + i * settings.wm_x_ofs,
                      settings.wm_y_pos + i * settings.wm_y_ofs);
    // A positive angle makes the text run downwards. The usual copies begin above the page and run
    // into it.
    painter.rotate(settings.wm_angle);
    painter.drawText(QPointF(0, ascent), text);
    painter.restore();
  }
  painter.restore();
}

}  // namespace quorvex
