#include "windows/editor/speakers/seating_dialog.h"

#include <QMouseEvent>
#include <QPainter>

#include "dialog_ids/editor_bars.h"
#include "editor/speakers/seating.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_color.h"
#include "windows/layout/page_colors.h"

namespace quorvex {
namespace {

constexpr int kLookMs = 250;
constexpr double kNaturalZoom = 10000;
constexpr int kCascade = 20;
constexpr int kLeastInSight = 10;
constexpr int kTextInset = 4;

int KeepInside(int place, int size) {
  return place >= size ? size - kLeastInSight : std::max(place, 0);
}

}  // namespace

CSeatingDlg::CSeatingDlg(CMainFrame& frame, QWidget* parent)
    : CDialogExt(dlg::kSeatingChart, parent), frame_(frame), chart_(*new QWidget) {
  SetCustomControl(dlg::seating_chart::kChart, &chart_);
  chart_.installEventFilter(this);
  connect(&frame, &CMainFrame::ActiveFrameChanged, this, [this] {
    drag_.reset();
    RefreshIfDocumentChanged();
  });
  startTimer(kLookMs);
}

CEngDoc* CSeatingDlg::FindDocument() const {
  const ChildFrame* window = frame_.windows().active();
  return window ? window->transcript() : nullptr;
}

double CSeatingDlg::zoom() const { return std::max(saved_layout().zoom, 1) / kNaturalZoom; }

void CSeatingDlg::RefreshIfDocumentChanged() {
  if (!isVisible()) return;
  CEngDoc* document = FindDocument();
  if (document && GetUserSet().settings.translation.auto_channel) AddChannelMicrophones(*document);
  const SpeakerList list = document ? document->header().speakers : SpeakerList();
  if (std::exchange(shown_, list) != list) chart_.update();
}

void CSeatingDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  RefreshIfDocumentChanged();
}

void CSeatingDlg::timerEvent(QTimerEvent*) { RefreshIfDocumentChanged(); }

std::vector<QRect> CSeatingDlg::GetBoxes() const {
  const int line = chart_.fontMetrics().height();
  const QSize size(8 * line, line * 5 / 2);
  std::vector<QRect> boxes;
  QPoint cascade;
  for (const SpeakerEntry& speaker : shown_) {
    QRect& box = boxes.emplace_back();
    if (speaker.current.empty()) continue;
    const QPoint seat(speaker.x, speaker.y);
    const QPoint corner = seat.isNull() ? cascade += QPoint(kCascade, kCascade) : seat * zoom();
    box = {{KeepInside(corner.x(), chart_.width()), KeepInside(corner.y(), chart_.height())}, size};
  }
  return boxes;
}

void CSeatingDlg::OnPaint() {
  QPainter painter(&chart_);
  painter.fillRect(chart_.rect(), palette().base());
  const std::vector<QRect> boxes = GetBoxes();
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (boxes[i].isEmpty()) continue;
    const SpeakerEntry& speaker = shown_[i];
    const QColor color = ToQColor(speaker.color);
    painter.setBrush(color);
    painter.setPen(IsDark(color) ? Qt::white : Qt::black);
    painter.drawRect(boxes[i]);
    painter.drawText(boxes[i].adjusted(kTextInset, kTextInset, 0, 0), Qt::AlignTop,
                     ToQt(speaker.current + "\n" + speaker.hotkey + ": " + speaker.master));
  }
}

bool CSeatingDlg::eventFilter(QObject* watched, QEvent* event) {
  const auto* mouse = dynamic_cast<QMouseEvent*>(event);
  if (event->type() == QEvent::Paint) {
    OnPaint();
    return true;
  }
  if (event->type() == QEvent::MouseButtonPress && mouse->button() == Qt::LeftButton) {
    Press(mouse->pos());
  } else if (event->type() == QEvent::MouseMove) {
    DragTo(mouse->pos());
  } else if (event->type() == QEvent::MouseButtonRelease) {
    Release();
  }
  return (mouse && drag_) || CDialogExt::eventFilter(watched, event);
}

void CSeatingDlg::Press(const QPoint& point) {
  RefreshIfDocumentChanged();
  drag_.reset();
  const std::vector<QRect> boxes = GetBoxes();
  for (int slot = 0; slot < std::ssize(boxes); ++slot) {
    if (boxes[slot].contains(point)) drag_ = {slot, point - boxes[slot].topLeft()};
  }
}

void CSeatingDlg::DragTo(const QPoint& point) {
  CEngDoc* document = FindDocument();
  if (!drag_ || !document || drag_->slot >= std::ssize(document->header().speakers)) return;
  const QPoint seat = (point - drag_->grip) / zoom();
  SpeakerEntry& speaker = document->EditHeaderKeepingLayout().speakers[drag_->slot];
  speaker.x = seat.x();
  speaker.y = seat.y();
  RefreshIfDocumentChanged();
}

void CSeatingDlg::Release() {
  if (const CEngDoc* document = FindDocument(); document && drag_) document->SyncSession();
  drag_.reset();
}

}  // namespace quorvex
