#include "windows/realtime/prev_dlg.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QPainter>
#include <QScreen>
#include <QStyle>
#include <QTimerEvent>
#include <algorithm>

#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "windows/frame/free_place.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/saved_places.h"

namespace quorvex {
namespace {

constexpr int kDialogId = 296;
constexpr char kCaptionFace[] = "Captioning Font";
constexpr QSize kUsualSize(560, 400);
constexpr QSize kFirstSize(400, 220);
constexpr double kFull = 10000;  ///< scales of the settings are in hundredths of a percent

QColor TextColor(int color) {
  constexpr QRgb kColors[] = {0xFFFFFF, 0xFFFF00, 0xFF0000, 0x00FF00,
                              0x0000FF, 0x00FFFF, 0xFF00FF, 0x000000};
  return QColor(kColors[color >= 0 && color <= kCaptionBlack ? color : kCaptionWhite]);
}

/// Applies a caption attribute to a font. A caption shows only one of them at a time.
void SetAttribute(QFont& font, int attributes) {
  font.setUnderline(attributes == kAttrUnderline);
  font.setBold(attributes == kAttrBold);
  font.setItalic(attributes == kAttrItalic);
}

}  // namespace

CPrevDlg::CPrevDlg(const RealtimeOutputs& outputs, CUserSet& user, std::function<Live()> get_live,
                   QWidget* parent)
    : QWidget(parent, Qt::Tool | Qt::WindowDoesNotAcceptFocus),
      outputs_(outputs),
      user_(user),
      get_live_(std::move(get_live)) {
  setWindowTitle("Closed captioning preview");
  setAttribute(Qt::WA_OpaquePaintEvent);
  // This font doesn't come with the program. Users who have the letters of caption decoders can put
  // the file there.
  QFontDatabase::addApplicationFont(PathToQt(user.program_folder() / "Capon.ttf"));
  const DialogLayout& place = user.GetDialogLayout(kDialogId);
  resize(qRound(kUsualSize.width() * place.width_scale / kFull),
         qRound(kUsualSize.height() * place.height_scale / kFull));
  if (place != DialogLayout()) move(place.left, place.top);
  has_place_ = place != DialogLayout();
}

void CPrevDlg::TakeFirstPlace(const FreePlace& place) {
  if (std::exchange(has_place_, true)) return;
  constexpr int kMargins = 8;
  const int width = std::clamp(place.room.width() - kMargins, kLeastWidth, kFirstSize.width());
  // In a narrow place the window is made higher, so that its letters are still large.
  const int room = place.room.height() - kMargins - style()->pixelMetric(QStyle::PM_TitleBarHeight);
  const int least_height = width * kFirstSize.height() / kFirstSize.width();
  resize(width, std::clamp(room, least_height, kFirstSize.height()));
  MoveTo(place, *this);
}

QSize CPrevDlg::sizeHint() const { return kUsualSize; }

// Looking at the outputs --------------------------------------------------------------------------

CPrevDlg::Seen CPrevDlg::Look() const {
  Seen seen;
  if (!outputs_.empty()) {
    seen.screen = &outputs_[0].screen();
    seen.revision = seen.screen->revision();
  }
  seen.live = get_live_();
  return seen;
}

void CPrevDlg::showEvent(QShowEvent* event) {
  constexpr int kMilliseconds = 50;
  looking_.start(kMilliseconds, this);
  constexpr int kTitleBar = 30;  // pixels; not part of the window's size
  const QRect screen = this->screen()->availableGeometry().adjusted(0, 0, 0, -kTitleBar);
  resize(size().boundedTo(screen.size()));
  move(MoveInside({pos(), size()}, screen).topLeft());
  QWidget::showEvent(event);
}

void CPrevDlg::hideEvent(QHideEvent* event) {
  looking_.stop();
  QWidget::hideEvent(event);
}

void CPrevDlg::timerEvent(QTimerEvent* event) {
  if (event->timerId() != looking_.timerId()) return QWidget::timerEvent(event);
  if (Look() != seen_) update();
}

// Painting ----------------------------------------------------------------------------------------

int CPrevDlg::CountColumns() const {
  if (!outputs_.empty() && outputs_[0].CountColumns() > 0) return outputs_[0].CountColumns();
  const auto& formats = user_.settings.document.pgh_formats;
  const int columns = formats.empty() ? 0 : CPghFormat(formats.front()).GetMargin2();
  return columns > 0 ? columns : CaptionScreen::kColumns;
}

/// The area of a character. The screen has a margin of one column at the sides and one row above
/// and below.
QRectF CPrevDlg::Cell(int column, int row) const {
  const double width = this->width() / (CountColumns() + 2.0);
  const double height = this->height() / (seen_.screen->maximum_row() + 2.0);
  return {(column + 1) * width, row * height, width, height};
}

/// The font is stretched so that letters fill their cells in a window of any shape.
QFont CPrevDlg::CaptionFont() const {
  const QSizeF cell = Cell(0, 0).size();
  QFont font = QFontDatabase::systemFont(QFontDatabase::FixedFont);
  if (QFontDatabase::hasFamily(kCaptionFace)) font.setFamily(kCaptionFace);
  font.setPixelSize(std::max(1, static_cast<int>(cell.height() * 0.8)));
  const double width = QFontMetricsF(font).horizontalAdvance('0');
  font.setStretch(std::clamp(static_cast<int>(100 * cell.width() / width), 50, 200));
  return font;
}

void CPrevDlg::paintEvent(QPaintEvent* /*event*/) {
  seen_ = Look();
  const ColorScheme& colors = user_.settings.display.scheme;
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(colors.back_color[kColorCaptionPreview]));
  if (seen_.screen) {
    painter.setFont(CaptionFont());
    for (int row = 1; row <= seen_.screen->maximum_row(); ++row) {
      PaintRow(painter, seen_.screen->seen_row(row), row);
    }
    PaintStatus(painter, *seen_.screen);
  }
  if (!seen_.live.sends_output) {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(ToQColor(colors.color[kColorCaptionPreview]), 5));
    painter.drawLine(rect().topLeft(), rect().bottomRight());
    painter.drawLine(rect().bottomLeft(), rect().topRight());
  }
}

void CPrevDlg::PaintRow(QPainter& painter, const CaptionScreen::Row& row, int number) const {
  const QFont plain = painter.font();
  QFont font = plain;
  QColor color = TextColor(kCaptionWhite);
  bool is_indent = true;
  for (int column = 0; column < static_cast<int>(row.size()); ++column) {
    const CaptionScreen::Cell& cell = row[column];
    if (cell.is_mark) {
      SetAttribute(font, cell.attributes);
      color = TextColor(cell.color);
    }
    is_indent = is_indent && !cell.is_mark && cell.character == ' ';
    if (is_indent) continue;
    // In a full row, further characters overwrite the last column, as they do in a decoder.
    const QRectF place = Cell(std::min(column, CountColumns() - 1), number);
    painter.fillRect(place, Qt::black);
    painter.setFont(font);
    painter.setPen(color);
    painter.drawText(place, Qt::AlignCenter, ToQt(std::string_view(&cell.character, 1)));
  }
  painter.setFont(plain);
}

void CPrevDlg::PaintStatus(QPainter& painter, const CaptionScreen& screen) const {
  if (screen.maximum_row() < 2 * screen.row_count() + 2) return;
  const bool blocks = screen.mode() == kBlockMode;
  QString text = blocks ? "BLOCK, " : "PASS, ";
  if (screen.style() == kRollUp) {
    text += QString("ROLL-UP:%1,%2,%3")
                .arg(screen.requested_top_row())
                .arg(screen.row_count())
                .arg(screen.indent());
  } else {
    text += QString("POP-ON:%1").arg(screen.requested_top_row());
  }
  painter.setPen(TextColor(blocks ? kCaptionRed : kCaptionWhite));
  const int row = screen.maximum_row() / 2;
  PaintCenteredLine(painter, text, row);
  if (screen.is_responding()) PaintCenteredLine(painter, "(Encoder responding)", row + 1);
  if (seen_.live.takes_external_text) {
    PaintCenteredLine(painter, "(External input enabled)", row + 2);
  }
}

void CPrevDlg::PaintCenteredLine(QPainter& painter, const QString& text, int row) const {
  QRectF line = Cell(0, row);
  line.setLeft(0);
  line.setWidth(width());
  painter.drawText(line, Qt::AlignCenter, text);
}

// The window's place ------------------------------------------------------------------------------

void CPrevDlg::KeepPlace() {
  if (!isVisible()) return;
  DialogLayout& place = user_.GetDialogLayout(kDialogId);
  place.left = x();
  place.top = y();
  place.width_scale = qRound(width() * kFull / kUsualSize.width());
  place.height_scale = qRound(height() * kFull / kUsualSize.height());
}

void CPrevDlg::moveEvent(QMoveEvent* event) {
  KeepPlace();
  QWidget::moveEvent(event);
}

void CPrevDlg::resizeEvent(QResizeEvent* event) {
  KeepPlace();
  QWidget::resizeEvent(event);
}

}  // namespace quorvex
