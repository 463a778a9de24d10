#include "windows/translation/pop_window.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScreen>

#include "settings/user_set.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/qt_text.h"
#include "windows/layout/page_colors.h"

namespace quorvex {

namespace {

constexpr Color kPaper = Rgb(255, 255, 205);
constexpr int kTextFlags = Qt::AlignLeft | Qt::AlignTop | Qt::TextWordWrap | Qt::TextShowMnemonic;
constexpr int kUnlimited = 100'000;

bool IsTransparent(Color color) { return color == 0 || color == Rgb(255, 255, 255); }

/// A line without its mark, and the colour that the mark stands for.
std::pair<QString, ColorNumber> ReadLine(const QString& line) {
  for (const auto& [mark, color] : {std::pair(QLatin1String("{1}"), kColorReminderBrief),
                                    std::pair(QLatin1String("{2}"), kColorRequestedBrief)}) {
    if (line.startsWith(mark)) return {line.mid(mark.size()), color};
  }
  return {line, kColorBrief};
}

}  // namespace

CPopWnd::CPopWnd(QWidget* owner) : QWidget(owner, Qt::ToolTip | Qt::WindowDoesNotAcceptFocus) {
  setAttribute(Qt::WA_ShowWithoutActivating);
  setFocusPolicy(Qt::NoFocus);
}

void CPopWnd::ShowText(std::string_view text, QPoint place) {
  if (IsDragged()) return;
  lines_ = text.empty() ? QStringList() : ToQt(text).remove('\r').split('\n');
  if (lines_.isEmpty()) return hide();

  QSize size(0, 0);
  for (const QString& line : lines_) {
    const QSize needed = MeasureLine(line);
    size = {std::max(size.width(), needed.width()), size.height() + needed.height()};
  }
  QRect area = QRect(place, size).adjusted(-kMargin, -kMargin, kMargin, kMargin);
  const QRect desk = screen()->virtualGeometry();
  if (area.right() > desk.right()) area.moveRight(desk.right());
  if (area.bottom() > desk.bottom()) area.moveBottom(desk.bottom());
  area.moveTo(std::max(area.left(), desk.left()), std::max(area.top(), desk.top()));
  setGeometry(area);
  show();
  update();
}

QSize CPopWnd::MeasureLine(const QString& line) const {
  const int width = maximum_width_ > 0 ? maximum_width_ : kUnlimited;
  const QRect needed =
      fontMetrics().boundingRect(0, 0, width, kUnlimited, kTextFlags, ReadLine(line).first);
  return {std::min(needed.width() + 1, width), std::max(needed.height(), GetLineHeight())};
}

int CPopWnd::LineAt(int y) const {
  int line = -1;
  for (int top = kMargin; line + 1 < lines_.size() && (line < 0 || y >= top);) {
    top += MeasureLine(lines_[++line]).height();
  }
  return line;
}

void CPopWnd::paintEvent(QPaintEvent*) {
  const ColorScheme& scheme = GetUserSet().settings.display.scheme;
  const ColorScheme colors = GetPageColors(scheme, palette());
  const Color paper = colors.back_color[kColorBrief];
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(IsTransparent(paper) ? kPaper : paper));
  int top = kMargin;
  for (const QString& line : lines_) {
    const auto [text, color] = ReadLine(line);
    const QRect area(kMargin, top, width() - 2 * kMargin, MeasureLine(line).height());
    if (!IsTransparent(scheme.back_color[color])) {
      painter.fillRect(area, ToQColor(colors.back_color[color]));
    }
    painter.setPen(ToQColor(colors.color[color]));
    painter.drawText(area, kTextFlags, text);
    top += area.height();
  }
  painter.setPen(Qt::darkGray);
  painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void CPopWnd::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) emit LineClicked(LineAt(event->pos().y()));
}

}  // namespace quorvex
