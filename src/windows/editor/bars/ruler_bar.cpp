#include "windows/editor/bars/ruler_bar.h"

#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include "editor/table_steps.h"
#include "layout/layout_options.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr int kStripHeight = 20;  ///< pixels; the square for all margins hangs below it
constexpr int kMark = 6;
constexpr int kDefaultTabPitch = 720;

/// When marks overlap, the first of these takes the click.
std::vector<RulerMark> AllMarks() {
  std::vector<RulerMark> marks = {{RulerMark::kAllMargins},
                                  {RulerMark::kLeft},
                                  {RulerMark::kLabel},
                                  {RulerMark::kText},
                                  {RulerMark::kRight}};
  for (std::size_t slot = 0; slot < PghFormatData::kTabStops; ++slot) {
    marks.push_back({RulerMark::kTab, static_cast<int>(slot)});
  }
  return marks;
}

QString Describe(RulerMark mark) {
  const char* const names[] = {
      "All left margins",       "Left margin",  "Label",
      "Text of the first line", "Right margin", "Tab stop; drag it off the ruler to remove it"};
  return QWidget::tr(names[mark.kind]);
}

}  // namespace

CRulerBar::CRulerBar(CEngChildFrame& window) : window_(window) {
  setAccessibleName("Ruler");
  setFixedHeight(kStripHeight + kMark + 2);
  connect(&window, &CEngChildFrame::PlaceChanged, this, &CRulerBar::FollowView);
}

void CRulerBar::FollowView() {
  if (!isVisible()) return;
  CEngView& view = window_.active_view();
  const TextScreen& screen = view.screen();
  const PageLayout layout = MakeReadable(view.edit().document().header().layout);
  const int margins = (screen.scheme().dsp_left_print_margin ? layout.left_offset : 0) +
                      (screen.scheme().dsp_line_numbers ? layout.line_number_margin : 0);
  const int left = mapFromGlobal(view.viewport()->mapToGlobal(screen.GetOrigin().toPoint())).x();
  const Scale scale{left, left + screen.GetPageWidth(), left + margins * screen.scale(),
                    screen.scale(), layout.twips_per_unit};
  const PghFormatData& format = view.edit().cursor.GetFormatDefinition();
  if (scale == scale_ && format == format_) return;
  scale_ = scale;
  format_ = format;
  update();
}

int CRulerBar::ToPixel(int twips) const {
  return qRound(scale_.text_left + scale_.pixels_a_twip * twips * scale_.unit / kTwipsPerColumn);
}

QPolygon CRulerBar::GetShape(RulerMark mark) const {
  constexpr int kFoot = kStripHeight;
  const int place = mark.PlaceIn(shown());
  QPolygon shape;
  switch (mark.kind) {
    case RulerMark::kAllMargins:
      shape = QPolygon(QRect(-kMark, kFoot + 1, 2 * kMark + 1, kMark));
      break;
    case RulerMark::kLeft:
    case RulerMark::kRight:
      shape = {{0, kFoot - kMark - 1}, {kMark, kFoot}, {-kMark, kFoot}};
      break;
    // The marks for label and text often stand at the same place, so one points to the left and one
    // to the right.
    case RulerMark::kLabel:
      shape = {{0, 0}, {0, kMark + 2}, {-kMark - 2, 0}};
      break;
    case RulerMark::kText:
      shape = {{0, 0}, {0, kMark + 2}, {kMark + 2, 0}};
      break;
    case RulerMark::kTab:
      if (place == 0) break;
      shape = {{0, kFoot - kMark - 1}, {1, kFoot - kMark - 1}, {1, kFoot - 2},
               {kMark, kFoot - 2},     {kMark, kFoot - 1},     {0, kFoot - 1}};
      break;
  }
  return shape.translated(ToPixel(place), 0);
}

std::optional<RulerMark> CRulerBar::HitTest(const QPoint& point) const {
  for (const RulerMark mark : AllMarks()) {
    const QPolygon shape = GetShape(mark);
    const int slack = mark.kind == RulerMark::kTab ? 2 : 0;
    const QRect area = shape.boundingRect().adjusted(-slack, -slack, slack, slack);
    if (!shape.isEmpty() && area.contains(point)) return mark;
  }
  return std::nullopt;
}

bool CRulerBar::event(QEvent* event) {
  if (event->type() == QEvent::Show) FollowView();
  if (event->type() != QEvent::ToolTip) return QWidget::event(event);
  const auto& help = *static_cast<QHelpEvent*>(event);
  const std::optional<RulerMark> mark = HitTest(help.pos());
  QToolTip::showText(help.globalPos(), mark ? Describe(*mark) : QString(), this);
  return true;
}

// Painting ----------------------------------------------------------------------------------------

void CRulerBar::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setPen(palette().color(QPalette::Mid));
  painter.setBrush(palette().base());
  painter.drawRect(scale_.page_left, 0, scale_.page_right - scale_.page_left - 1, kStripHeight);
  DrawTicks(painter);

  for (const RulerMark mark : AllMarks()) {
    const bool is_tab = mark.kind == RulerMark::kTab;
    const QColor color = is_tab ? palette().color(QPalette::Text) : AccentColor(palette());
    painter.setPen(color);
    painter.setBrush(color);
    painter.drawPolygon(GetShape(mark));
  }
  if (drag_ && drag_->place() != 0) {
    painter.setPen(QPen(palette().text(), 1, Qt::DotLine));
    painter.drawLine(ToPixel(drag_->place()), 0, ToPixel(drag_->place()), height());
  }
}

void CRulerBar::DrawTicks(QPainter& painter) const {
  constexpr int kMiddle = kStripHeight / 2 - 2;
  constexpr int kMostColumns = 1000;
  constexpr int kNumberSize = 10;
  QFont font = painter.font();
  font.setPixelSize(kNumberSize);
  painter.setFont(font);
  painter.setPen(QuietColor(palette()));
  const int last_tab = std::ranges::max(shown().tab_stops);
  for (int column = 1; column < kMostColumns; ++column) {
    const int twips = column * kTwipsPerColumn;
    const int x = ToPixel(twips);
    if (x >= scale_.page_right) break;
    if (column % 10 == 0) {
      painter.drawText(QRect(x - kStripHeight, 0, 2 * kStripHeight, 2 * kMiddle), Qt::AlignCenter,
                       QString::number(column));
    } else {
      const int reach = column % 5 == 0 ? 2 : 0;
      painter.drawLine(x, kMiddle - reach, x, kMiddle + reach + 1);
    }
    if (twips > last_tab && twips % kDefaultTabPitch == 0) {
      painter.drawLine(x, kStripHeight - 2, x, kStripHeight);
    }
  }
}

// Dragging ----------------------------------------------------------------------------------------

void CRulerBar::mousePressEvent(QMouseEvent* event) {
  const CDocHandle& cursor = window_.edit().cursor;
  if (event->button() != Qt::LeftButton || cursor.IsPrintCommand()) return;
  FollowView();
  std::optional<RulerMark> mark = HitTest(event->pos());
  grip_ = mark ? event->pos().x() - ToPixel(mark->PlaceIn(format_)) : 0;
  if (!mark) {
    const auto free = std::ranges::find(format_.tab_stops, 0);
    if (free == format_.tab_stops.end()) return;
    mark = {RulerMark::kTab, static_cast<int>(free - format_.tab_stops.begin())};
  }
  // Live text may move the cursor into a paragraph of another format during the drag, so the format
  // is remembered.
  dragged_format_ = cursor.GetParagraphFormat();
  drag_.emplace(format_, *mark, MakeReadable(cursor.GetDocument().header().layout));
  mouseMoveEvent(event);
}

void CRulerBar::mouseMoveEvent(QMouseEvent* event) {
  if (!drag_) return;
  const QPoint point = event->pos();
  const bool inside = rect().contains(point) && point.x() < scale_.page_right;
  drag_->TrackTo(qRound((point.x() - grip_ - scale_.text_left) / scale_.pixels_a_twip), inside);
  update();
}

void CRulerBar::mouseReleaseEvent(QMouseEvent* event) {
  if (!drag_ || event->button() != Qt::LeftButton) return;
  mouseMoveEvent(event);
  CEngDoc& document = *window_.transcript();
  PghFormatData format = document.GetPghFormat(dragged_format_);
  drag_->WriteTo(format);
  ChangeFormat(document, dragged_format_, format);
  drag_.reset();
  FollowView();
}

}  // namespace quorvex
