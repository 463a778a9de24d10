#include "windows/editor/bars/notes_bar.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScopedValueRollback>

#include "dictionary/dix_doc.h"
#include "document/job/job_dictionaries.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/frame/window_hold.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/style.h"
#include "windows/layout/page_colors.h"

namespace quorvex {
namespace {

constexpr int kInset = 6;
constexpr int kZoomTolerance = 4;
constexpr int kLeastZoom = 10;

ColorNumber ColorOf(const ParagraphUnit& unit) {
  constexpr int kDeleted = 1;
  if (unit.IsCounted()) return kColorSteno;
  return unit.mark == kDeleted ? kColorDeletedSteno : kColorStenoMacro;
}

}  // namespace

CTrackBar::CTrackBar(CEngChildFrame& window) : window_(window) {
  setAccessibleName("Steno notes");
  setAttribute(Qt::WA_OpaquePaintEvent);
  is_wanted_ = setting();
  TakeSettings();
  connect(&window, &CEngChildFrame::PlaceChanged, this, &CTrackBar::FollowView);
  if (CMainFrame* frame = GetMainFrame()) {
    connect(frame, &CMainFrame::SettingsChanged, this, &CTrackBar::TakeSettings);
  }
}

const ColorScheme& CTrackBar::scheme() const { return window_.active_view().screen().scheme(); }

bool& CTrackBar::setting() const {
  DisplaySettings& display = GetUserSet().settings.display;
  return window_.transcript()->IsRealtimeAttached() ? display.steno_window_tran
                                                    : display.steno_window;
}

int CTrackBar::GetBarWidth() const {
  return QFontMetrics(steno_font_).horizontalAdvance(QString(GetStrokeLineWidth(scheme()), 'S'));
}

void CTrackBar::TakeSettings() {
  steno_font_ = ToQFont(GetUserSet().settings.display.steno_font);
  steno_font_.setStyleHint(QFont::TypeWriter);
  setFixedWidth(GetBarWidth() + 2 * kInset);
  update();
}

// Showing and hiding ------------------------------------------------------------------------------

void CTrackBar::setVisible(bool visible) {
  has_room_ = visible;
  QWidget::setVisible(visible && is_wanted_);
}

void CTrackBar::ToggleNoteBar(bool keep_text_width) {
  const int before = window_.active_view().viewport()->width();
  setting() = is_wanted_ = !is_wanted_;
  setVisible(has_room_);
  if (keep_text_width && has_room_) KeepTextWidth(before, before + (is_wanted_ ? -1 : 1) * width());
  Gather();
}

void CTrackBar::KeepTextWidth(int old_width, int new_width) {
  ColorScheme zoomed = scheme();
  if (zoomed.zoom_type != 0 || old_width <= 0 || new_width <= 0) return;
  const bool grows = new_width > old_width;
  int& remembered = grows ? wide_zoom_ : narrow_zoom_;
  // The settings may have restored this zoom meanwhile.
  if (zoomed.zoom == remembered) return;
  (grows ? narrow_zoom_ : wide_zoom_) = zoomed.zoom;
  const int zoom = std::max(zoomed.zoom * new_width / old_width, kLeastZoom);
  if (std::abs(zoom - remembered) > kZoomTolerance) remembered = zoom;
  zoomed.zoom = remembered;
  window_.active_view().SetScheme(zoomed);
}

// What it shows -----------------------------------------------------------------------------------

void CTrackBar::FollowView() {
  const bool was_live = std::exchange(is_live_, window_.transcript()->IsRealtimeAttached());
  if (is_live_ && !was_live && is_wanted_ != setting()) ToggleNoteBar(false);
  if (width() != GetBarWidth() + 2 * kInset) TakeSettings();
  Gather();
}

void CTrackBar::resizeEvent(QResizeEvent*) { Gather(); }

void CTrackBar::Gather() {
  if (isHidden() || is_gathering_) return;
  // A job's dictionary that is opened for the first time may show a message, during which this
  // function can be called again and the window could close.
  const QScopedValueRollback gathering(is_gathering_, true);
  const WindowHold hold(&window_, WindowHold::Claim::kOwnCommand);

  const int count = height() / line_height();
  std::vector<StrokeLine> strokes = GatherStrokeLines(window_.edit(), count);
  const DixEntry marked = GetMarkedStrokes(strokes);
  std::vector<EntryLine> entries;
  if (scheme().nb_entries) {
    entries = GatherEntryLines(*window_.transcript(), GetMainDictionary(), marked);
    entries.resize(std::min<std::size_t>(entries.size(), count / 3));
  }
  if (!entries.empty()) {
    strokes = GatherStrokeLines(window_.edit(), count - static_cast<int>(entries.size()));
  }
  if (strokes != strokes_ || entries != entries_) update();
  strokes_ = std::move(strokes);
  entries_ = std::move(entries);

  if (std::exchange(marked_, marked) == marked || marked.key.empty()) return;
  auto* dictionaries = FindService<MainDictionary>();
  if (dictionaries && window_.active_view().hasFocus()) {
    dictionaries->PropagateDictionaryEntry(marked);
  }
}

int CTrackBar::GetEntriesTop() const {
  return height() - static_cast<int>(entries_.size()) * line_height();
}

void CTrackBar::paintEvent(QPaintEvent*) {
  const ColorScheme colors = GetPageColors(scheme(), palette());
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(colors.back_color[kColorSteno]));
  painter.setFont(steno_font_);
  QRect area(0, 0, width(), line_height());
  for (const StrokeLine& line : strokes_) {
    DrawStroke(painter, area, line, colors);
    area.translate(0, area.height());
  }

  QFont font = InterfaceFont();
  font.setPixelSize(std::max(std::min(font.pixelSize(), line_height() - 2), 1));
  painter.setFont(font);
  painter.setPen(ToQColor(colors.color[kColorDictionary]));
  area.moveTop(GetEntriesTop());
  for (const EntryLine& line : entries_) {
    painter.fillRect(area, ToQColor(colors.back_color[kColorDictionary]));
    painter.drawText(
        area.adjusted(kInset, 0, 0, 0), Qt::AlignVCenter,
        painter.fontMetrics().elidedText(ToQt(line.text), Qt::ElideRight, width() - kInset));
    area.translate(0, area.height());
  }
  painter.setPen(palette().color(QPalette::Mid));
  painter.drawLine(0, GetEntriesTop(), width(), GetEntriesTop());
  painter.drawLine(0, 0, 0, height());
}

void CTrackBar::DrawStroke(QPainter& painter, const QRect& area, const StrokeLine& line,
                           const ColorScheme& colors) const {
  QColor letters = ToQColor(colors.color[ColorOf(line.unit)]);
  QColor behind = ToQColor(colors.back_color[ColorOf(line.unit)]);
  if (line.marked) std::swap(letters, behind);
  painter.fillRect(area, behind);
  painter.setPen(letters);
  painter.drawText(area.adjusted(kInset, 0, 0, 0), Qt::AlignVCenter,
                   ToQt(FormatStrokeLine(line.unit, colors)));
}

// The mouse ---------------------------------------------------------------------------------------

void CTrackBar::mousePressEvent(QMouseEvent* event) {
  const int y = event->pos().y();
  if (event->button() != Qt::LeftButton || !rect().contains(event->pos())) return;
  if (y >= GetEntriesTop()) {
    OpenEntry(entries_[(y - GetEntriesTop()) / line_height()].dictionary);
  } else if (const int row = y / line_height(); row < std::ssize(strokes_)) {
    GoToStrokeLine(window_.edit(), StrokeLine(strokes_[row]));
  }
}

void CTrackBar::OpenEntry(int place) {
  const WindowHold hold(&window_, WindowHold::Claim::kOwnCommand);
  CMainFrame* frame = GetMainFrame();
  CDixDoc* dictionary = place == EntryLine::kMain
                            ? GetMainDictionary()
                            : OpenJobDictionary(*window_.transcript(), place, kOnlyLoaded);
  if (!frame || !dictionary) return;
  DixEntry entry = marked_;
  dictionary->Lookup(entry);
  if (ChildFrame* shown = frame->windows().Open(dictionary->GetPathName())) {
    shown->SelectEntry(entry, entry.text);
  }
}

void CTrackBar::contextMenuEvent(QContextMenuEvent*) {
  const SettingsDialogs* dialogs = FindService<SettingsDialogs>();
  if (!dialogs || !dialogs->note_bar_options) return;
  const WindowHold hold(&window_, WindowHold::Claim::kOwnCommand);
  ColorScheme changed = scheme();
  if (!dialogs->note_bar_options(&window_, changed)) return;
  window_.active_view().SetScheme(changed);
  TakeSettings();
  Gather();
}

}  // namespace quorvex
