#include "windows/editor/bars/info_bar.h"

#include <QHBoxLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <algorithm>

#include "command_ids.h"
#include "core/time/clock.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"
#include "windows/layout/page_colors.h"

namespace quorvex {
namespace {

constexpr int kInset = 8;
constexpr int kSectionGap = 5;
constexpr int kGrip = 8;  ///< pixels from an edge within which it can be dragged
constexpr int kLeastWidth = 50;
constexpr int kLeastLevelHeight = 20;
constexpr int kIconWidth = 26;
constexpr int kFullScale = 255;
constexpr std::chrono::seconds kReachForRow(1);  ///< who clicks has seen the list before that

DisplaySettings& Display() { return GetUserSet().settings.display; }

void DrawWrapped(QPainter& painter, QRect& room, const QString& text) {
  QRect used;
  painter.drawText(room, Qt::TextWordWrap, text, &used);
  room.setTop(room.top() + used.height());
}

/// Removes the marker at the start of a line of briefs and returns the colour that it stands for.
ColorNumber TakeBriefColor(QString& line) {
  for (const auto& [marker, color] : {std::pair{QString("{1}"), kColorReminderBrief},
                                      std::pair{QString("{2}"), kColorRequestedBrief}}) {
    if (!line.startsWith(marker)) continue;
    line.remove(0, marker.size());
    return color;
  }
  return kColorBrief;
}

void DrawTrace(QPainter& painter, const QRect& band, const std::vector<std::uint8_t>& trace) {
  QPolygon line;
  for (int x = 0; x < band.width() && x < std::ssize(trace); ++x) {
    line << QPoint(band.left() + x, band.bottom() - trace[x] * (band.height() - 1) / kFullScale);
  }
  painter.setPen(QPen(Qt::green, 2));
  painter.drawPolyline(line);
}

}  // namespace

CInfoBar::CInfoBar(CMainFrame& frame) : frame_(frame) {
  setMouseTracking(true);
  setAccessibleName("Information bar");
  CreateFonts();
  connect(&frame, &CMainFrame::SettingsChanged, this, &CInfoBar::CreateFonts);
  connect(&frame, &CMainFrame::InfoBarOutdated, this, qOverload<>(&QWidget::update));
}

void CInfoBar::CreateFonts() {
  font_ = WindowFont(Display().info_font, DisplaySettings().info_font);
  // The saved width may come from a larger screen. On this one it would push the window over the
  // edge.
  const int half = frame_.screen()->availableSize().width() / 2;
  setFixedWidth(std::max(std::min(Display().info_width, half), kLeastWidth));
  update();
}

// What others give --------------------------------------------------------------------------------

void CInfoBar::ShowSuggestions(const QString& caption, std::vector<Suggestion> rows,
                               std::function<void(int)> pick) {
  const int bottom = CountRows() > 0 ? GetRowArea(CountRows() - 1).bottom() : 0;
  caption_ = caption;
  rows_ = std::move(rows);
  if (rows_.empty() && bottom > 0) {
    gone_rows_bottom_ = bottom;
    gone_at_ = Clock::Get().Steady();
  }
  pick_ = std::move(pick);
  update();
}

void CInfoBar::ShowBriefs(const QString& lines, const QFont& font) {
  if (std::exchange(brief_font_, font) != font) update();
  Replace(briefs_, lines);
}

void CInfoBar::Replace(QString& section, const QString& lines) {
  QString text = QString(lines).remove('\r');
  while (text.endsWith('\n')) text.chop(1);
  if (std::exchange(section, text) != text) update();
}

void CInfoBar::ShowLevels(std::vector<Channel> channels) {
  const QRect before = GetLevelArea();
  channels_ = std::move(channels);
  update(before | GetLevelArea());
}

// Where things stand ------------------------------------------------------------------------------

int CInfoBar::CountTraceColumns() const { return width() - 2 * kInset; }

int CInfoBar::CountRows() const { return Display().plivane ? static_cast<int>(rows_.size()) : 0; }

int CInfoBar::GetRowHeight() const { return std::max(kIconWidth, QFontMetrics(font_).height()); }

QFont CInfoBar::GetBoldFont() const {
  QFont bold = font_;
  bold.setBold(true);
  return bold;
}

/// The heading is as high as it takes to show its text in full.
QRect CInfoBar::GetCaptionArea() const {
  const QRect room(kInset, kInset, width() - 2 * kInset, height());
  const QRect text =
      QFontMetrics(GetBoldFont()).boundingRect(room, Qt::TextWordWrap, caption_ + ':');
  return {room.topLeft(), QSize(room.width(), std::max(text.height(), GetRowHeight()))};
}

QRect CInfoBar::GetRowArea(int row) const {
  if (row >= CountRows()) return {};
  const QRect caption = GetCaptionArea();
  return {kInset, caption.bottom() + 1 + row * GetRowHeight(), caption.width(), GetRowHeight()};
}

QRect CInfoBar::GetLevelArea() const {
  if (channels_.empty() || !(Display().info_waveform || Display().info_tran_stats)) return {};
  const int high = std::min(std::max(Display().info_wave_height, kLeastLevelHeight), height());
  return {0, height() - high, width(), high};
}

// Painting ----------------------------------------------------------------------------------------

void CInfoBar::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setPen(palette().color(QPalette::Mid));
  painter.drawLine(rect().topRight(), rect().bottomRight());

  QRect room = rect().adjusted(kInset, kInset, -kInset, -kInset);
  DrawSuggestions(painter, room);
  if (GetUserSet().settings.translation.show_briefs) DrawBriefs(painter, room);

  painter.setFont(font_);
  painter.setPen(palette().color(QPalette::WindowText));
  if (Display().info_tran_stats && !statistics_.isEmpty()) {
    DrawWrapped(painter, room, statistics_);
    room.setTop(room.top() + kSectionGap);
  }
  if (!sessions_.isEmpty()) {
    DrawWrapped(painter, room, sessions_ + "\nMessage: " + NameToQt(frame_.last_server_message()));
  }
  DrawLevels(painter);
}

void CInfoBar::DrawSuggestions(QPainter& painter, QRect& room) const {
  constexpr int kNumberGap = 12;
  constexpr int kDigits = 10;
  constexpr int kIconInset = 4;
  if (CountRows() == 0) return;
  const QFont bold = GetBoldFont();
  const bool has_icons = std::ranges::any_of(rows_, &Suggestion::command);
  const auto write = [&](const QRect& place, const QString& text, const QFont& font) {
    painter.setFont(font);
    painter.drawText(place, Qt::AlignVCenter,
                     painter.fontMetrics().elidedText(text, Qt::ElideRight, place.width()));
  };
  painter.setPen(palette().color(QPalette::WindowText));
  painter.setFont(bold);
  painter.drawText(GetCaptionArea(), Qt::AlignVCenter | Qt::TextWordWrap, caption_ + ':');
  for (int i = 0; i < CountRows(); ++i) {
    const Suggestion& row = rows_[i];
    QRect rest = GetRowArea(i);
    if (GetUserSet().settings.keyboard.plivane_numbers) {
      write(rest, QString::number((i + 1) % kDigits), bold);
      rest.setLeft(rest.left() + painter.fontMetrics().horizontalAdvance('0') + kNumberGap);
    }
    if (row.command != 0) {
      const QRect icon(rest.topLeft(), QSize(kIconWidth - 2 * kIconInset, rest.height()));
      CommandIcon(row.command).paint(&painter, icon);
    }
    if (has_icons) rest.setLeft(rest.left() + kIconWidth);
    painter.setFont(font_);
    const QString text = row.text.trimmed();
    // The shortcut keys are drawn only where the whole name fits beside them.
    if (painter.fontMetrics().horizontalAdvance(text + ' ' + row.keys) <= rest.width()) {
      painter.setPen(QuietColor(palette()));
      painter.drawText(rest, Qt::AlignRight | Qt::AlignVCenter, row.keys);
      painter.setPen(palette().color(QPalette::WindowText));
    }
    write(rest, text, font_);
  }
  room.setTop(GetRowArea(CountRows() - 1).bottom() + kSectionGap);
}

void CInfoBar::DrawBriefs(QPainter& painter, QRect& room) const {
  if (briefs_.isEmpty()) return;
  const ColorScheme colors = GetPageColors(Display().scheme, palette());
  painter.setFont(brief_font_);
  for (QString line : briefs_.split('\n')) {
    const ColorNumber number = TakeBriefColor(line);
    const QColor behind = ToQColor(colors.back_color[number]);
    if (behind != Qt::black && behind != Qt::white) {
      painter.fillRect(painter.boundingRect(room, Qt::TextWordWrap, line), behind);
    }
    painter.setPen(ToQColor(colors.color[number]));
    DrawWrapped(painter, room, line);
  }
  room.setTop(room.top() + kSectionGap);
}

void CInfoBar::DrawLevels(QPainter& painter) const {
  const QRect area = GetLevelArea();
  if (area.isEmpty()) return;
  painter.fillRect(area.adjusted(0, 0, -1, 0), palette().window());
  const QRect inside = area.adjusted(kInset, kInset, -kInset, -kInset);
  painter.fillRect(inside, Qt::black);
  QRect band = inside;
  band.setHeight(inside.height() / static_cast<int>(channels_.size()));
  for (const Channel& channel : channels_) {
    if (Display().info_waveform) {
      DrawTrace(painter, band, channel.trace);
    } else {
      painter.fillRect(band.left(), band.top() + 1, band.width() * channel.level / kFullScale,
                       band.height() - 2, Qt::green);
    }
    band.translate(0, band.height());
  }
}

// The mouse ---------------------------------------------------------------------------------------

CInfoBar::Edge CInfoBar::FindEdge(const QPoint& point) const {
  if (point.x() >= width() - kGrip) return Edge::kRight;
  const QRect levels = GetLevelArea();
  return levels.contains(point) && point.y() < levels.top() + kGrip ? Edge::kLevels : Edge::kNone;
}

void CInfoBar::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  dragged_ = FindEdge(event->pos());
  if (dragged_ != Edge::kNone) return;
  for (int row = 0; row < CountRows(); ++row) {
    if (!GetRowArea(row).contains(event->pos())) continue;
    // Called through a copy, since picking a suggestion brings new ones and replaces `pick_`.
    if (const auto pick = pick_) pick(row);
    return;
  }
  const bool meant_row =
      event->pos().y() <= gone_rows_bottom_ && Clock::Get().Steady() - gone_at_ < kReachForRow;
  if (!meant_row) OpenWorkingDictionary();
}

/// The first click has picked the row.
void CInfoBar::mouseDoubleClickEvent(QMouseEvent* event) {
  if (FindEdge(event->pos()) != Edge::kNone) mousePressEvent(event);
}

void CInfoBar::mouseMoveEvent(QMouseEvent* event) {
  const QPoint point = event->pos();
  if (dragged_ == Edge::kRight) {
    // If the edge could leave the window, nobody could drag it back.
    Display().info_width = std::max(std::min(point.x(), frame_.width() / 2), kLeastWidth);
    setFixedWidth(Display().info_width);
  } else if (dragged_ == Edge::kLevels) {
    Display().info_wave_height = std::max(height() - std::max(point.y(), 0), kLeastLevelHeight);
    update();
  } else if (const Edge edge = FindEdge(point); edge == Edge::kNone) {
    unsetCursor();
  } else {
    setCursor(edge == Edge::kRight ? Qt::SizeHorCursor : Qt::SizeVerCursor);
  }
}

void CInfoBar::mouseReleaseEvent(QMouseEvent*) { dragged_ = Edge::kNone; }

void CInfoBar::contextMenuEvent(QContextMenuEvent*) { frame_.router().Post(cmd::kViewToggles); }

void CInfoBar::OpenWorkingDictionary() {
  const CEngDoc* document = frame_.FindTranslatingDocument();
  const CTranThread* session = document ? GetTranslationSession(*document) : nullptr;
  if (!session || !session->session_dictionary()) return;
  frame_.windows().Open(session->session_dictionary()->GetPathName());
}

void AddInfoBar(CMainFrame& frame) {
  auto* bar = new CInfoBar(frame);
  auto* beside = new QWidget(&frame);
  auto* row = new QHBoxLayout(beside);
  row->setContentsMargins(0, 0, 0, 0);
  row->setSpacing(0);
  row->addWidget(bar);
  row->addWidget(frame.takeCentralWidget(), 1);
  frame.setCentralWidget(beside);
  frame.AddSwitchedBar(cmd::kInfoBar, bar, []() -> bool& { return Display().info_bar; });
  frame.services().Offer<InfoDisplay>(*bar);
}

}  // namespace quorvex
