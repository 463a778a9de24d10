#include "windows/notes/note_view.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include "command_ids.h"
#include "core/prompts.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"
#include "windows/notes/tape_painter.h"

namespace quorvex {
namespace {

// All in pixels.
constexpr int kMargin = 4;
constexpr int kMostSideways = 2048;
constexpr int kPageSideways = 256;

QFont NotesFont() { return ToQFont(GetUserSet().settings.display.steno_font); }

int CommandOfLetter(int key) {
  switch (key) {
    case Qt::Key_A:
      return cmd::kReadBlock;
    case Qt::Key_E:
      return cmd::kWriteBlock;
    case Qt::Key_R:
      return cmd::kFind;
    case Qt::Key_T:
      return cmd::kTranslateMode;
    default:
      return 0;
  }
}

}  // namespace

NotesDictionary MakeNotesDictionary() {
  return {GetMainDictionary(),
          [] { return GetMainFrame() ? GetMainFrame()->FindTranslatingDocument() : nullptr; }};
}

CNoteView::CNoteView(CNoteDoc& notes) : tape_(notes) {
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::StrongFocus);
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  horizontalScrollBar()->setRange(0, kMostSideways);
  horizontalScrollBar()->setPageStep(kPageSideways);
}

int CNoteView::LineHeight() const { return std::max(QFontMetrics(NotesFont()).height(), 1); }

void CNoteView::Refresh() {
  if (is_released_) return;
  tape_.lines = std::max(viewport()->height() / LineHeight(), 1);
  tape_.KeepWithinNotes();
  // A new window changes its size several times before it is painted. Until then, the cursor is
  // kept in the middle.
  if (!was_painted_) tape_.top_stroke = std::max(tape_.cursor - tape_.lines / 2, 0);
  const int top = tape_.top_stroke;
  verticalScrollBar()->setRange(0, tape_.Nearest(tape_.notes().GetStrokeCount()));
  verticalScrollBar()->setPageStep(tape_.lines);
  verticalScrollBar()->setValue(top);
  viewport()->update();
  emit PlaceChanged();
}

void CNoteView::FindStenoOrSay(bool forward) {
  const bool found = tape_.FindSteno(forward);
  Refresh();
  if (!found) ShowAlert(str::kNotFound, Buttons::kOk, "Steno");
}

void CNoteView::FindUsersStroke(const std::string& keys) {
  tape_.search = {GetUserSet().settings.translation.writer_language, keys};
  FindStenoOrSay(true);
}

// --- Events

void CNoteView::paintEvent(QPaintEvent*) {
  if (is_released_) return;
  was_painted_ = true;
  QPainter painter(viewport());
  painter.setFont(NotesFont());
  const int left = horizontalScrollBar()->value() - kMargin;
  painter.translate(-left, 0);
  NotesDictionary dictionary = MakeNotesDictionary();
  PaintTape(painter, viewport()->rect().translated(left, 0), tape_, dictionary, palette());
}

void CNoteView::resizeEvent(QResizeEvent*) { Refresh(); }

void CNoteView::scrollContentsBy(int, int) {
  tape_.top_stroke = verticalScrollBar()->value();
  viewport()->update();
}

void CNoteView::focusInEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusInEvent(event);
  emit GotKeyboard();
}

void CNoteView::keyPressEvent(QKeyEvent* event) {
  const TranslationSettings& settings = GetUserSet().settings.translation;
  const bool is_plain = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
  const int key = is_plain && !is_released_ ? event->key() : 0;
  if (key == Qt::Key_N) return FindUsersStroke(settings.automark_stroke);
  if (key == Qt::Key_P) return FindUsersStroke(settings.partition_stroke);
  if (const int command = CommandOfLetter(key)) return emit CommandWanted(command);
  QAbstractScrollArea::keyPressEvent(event);
}

/// Moves the cursor to the line at this height. Above or below the view, it scrolls.
void CNoteView::PutCursorAt(int y) {
  tape_.cursor =
      tape_.Nearest(tape_.top_stroke + (y < 0 ? -1 : std::min(y / LineHeight(), tape_.lines)));
  tape_.top_stroke = std::clamp(tape_.top_stroke, tape_.cursor - tape_.lines + 1, tape_.cursor);
}

void CNoteView::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || is_released_) return;
  PutCursorAt(event->position().toPoint().y());
  if (!(event->modifiers() & Qt::ShiftModifier) && !tape_.block_mode) tape_.anchor = tape_.cursor;
  Refresh();
}

void CNoteView::mouseMoveEvent(QMouseEvent* event) {
  if (!(event->buttons() & Qt::LeftButton) || is_released_) return;
  PutCursorAt(event->position().toPoint().y());
  Refresh();
}

void CNoteView::wheelEvent(QWheelEvent* event) {
  constexpr int kNotch = QWheelEvent::DefaultDeltasPerStep;
  wheel_turn_ += event->angleDelta().y();
  verticalScrollBar()->setValue(verticalScrollBar()->value() - wheel_turn_ / kNotch);
  wheel_turn_ %= kNotch;
}

void CNoteView::contextMenuEvent(QContextMenuEvent* event) { emit MenuWanted(event->globalPos()); }

}  // namespace quorvex
