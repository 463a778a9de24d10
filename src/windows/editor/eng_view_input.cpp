#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>
#include <cstdlib>
#include <utility>

#include "command_ids.h"
#include "editor/blocks/marking.h"
#include "editor/fields/blanks.h"
#include "editor/find/scans.h"
#include "editor/paragraph_styles.h"
#include "editor/table_steps.h"
#include "editor/typing/typed_text.h"
#include "layout/lay_out_page.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"

namespace quorvex {
namespace {

/// The page's text box as it was before a drag. The box follows the mouse, but only the drag as a
/// whole becomes an undo step.
struct BoxBeforeDrag {
  explicit BoxBeforeDrag(EditSession&) {}
  PageLayout layout;
};

void EndBoxDrag(EditSession& edit) {
  CEngDoc& document = edit.document();
  const PageLayout dragged = document.header().layout;
  const auto& before = edit.Get<BoxBeforeDrag>().layout.box_lines;
  if (before == dragged.box_lines) return;
  document.EditHeaderKeepingLayout().layout.box_lines = before;
  ChangeBoxLines(document, dragged);
}

}  // namespace

// Keyboard ----------------------------------------------------------------------------------------

bool CEngView::event(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) viewport()->update();
  return QAbstractScrollArea::event(event);
}

/// Only keys that aren't in the user's key tables arrive here.
void CEngView::keyPressEvent(QKeyEvent* event) {
  const QString text = event->text();
  const bool is_command = event->modifiers() & (Qt::ControlModifier | Qt::AltModifier);
  const bool is_character = !text.isEmpty() && text[0].isPrint();
  if (!edit_ || !is_character || (is_command && !(event->modifiers() & Qt::GroupSwitchModifier))) {
    event->ignore();
    return;
  }
  TypeText(text);
}

/// Dead keys and input methods deliver their finished text here.
void CEngView::inputMethodEvent(QInputMethodEvent* event) {
  if (edit_ && !event->commitString().isEmpty()) TypeText(event->commitString());
  event->accept();
}

void CEngView::TypeText(const QString& text) {
  follows_ = false;
  for (const QChar character : text) TypeChar(*edit_, character.unicode());
}

QVariant CEngView::inputMethodQuery(Qt::InputMethodQuery query) const {
  if (query == Qt::ImEnabled) return true;
  if (query == Qt::ImCursorRectangle) return caret_;
  return QAbstractScrollArea::inputMethodQuery(query);
}

// Mouse -------------------------------------------------------------------------------------------

std::optional<CDocHandle> CEngView::FindPosition(QPointF pixel) {
  // The user may point at a word that still waits for the next stroke.
  edit_->TakeInWaitingWords();
  ShowPendingText();
  const std::optional<TextPosition> place = screen_->FindPlace(pixel);
  CDocHandle at(edit_->document());
  if (!place || !MoveTo(at, *place)) return std::nullopt;
  return at;
}

void CEngView::mousePressEvent(QMouseEvent* event) {
  if (!edit_ || event->button() != Qt::LeftButton) return;
  TakeBackLastScroll();
  follows_ = false;
  const QPoint place = screen_->ToTwips(event->position());
  held_line_ = FindBoxLine(screen_->pages(), place.x(), place.y());
  if (held_line_) {
    held_place_ = place;
    edit_->Get<BoxBeforeDrag>().layout = edit_->document().header().layout;
    viewport()->update();
    return;
  }
  Click(event->position(), event->modifiers() & Qt::ShiftModifier);
}

void CEngView::Click(QPointF pixel, bool extend) {
  const auto at = FindPosition(pixel);
  if (!at) return;
  uses_mouse_ = true;
  ClickAt(*edit_, *at, extend);
  uses_mouse_ = false;
}

void CEngView::mouseMoveEvent(QMouseEvent* event) {
  if (!edit_ || !(event->buttons() & Qt::LeftButton)) return;
  if (held_line_) {
    const QPoint place = screen_->ToTwips(event->position());
    const QPoint way = place - std::exchange(held_place_, place);
    DragBoxLine(edit_->document().EditHeaderKeepingLayout().layout, *held_line_, way.x(), way.y());
    edit_->document().UpdateAllViews(UpdateHint::kLayout);
    return;
  }
  constexpr int kScrollInterval = 40;
  if (viewport()->rect().contains(event->position().toPoint())) {
    drag_scroll_.stop();
    DragTo(event->position());
  } else if (!drag_scroll_.isActive()) {
    drag_scroll_.start(kScrollInterval, this);
  }
}

void CEngView::DragTo(QPointF pixel) {
  const QRectF area = viewport()->rect().adjusted(0, 1, -1, -1);
  pixel.setY(std::clamp(pixel.y(), area.top(), area.bottom()));
  const auto at = FindPosition(pixel);
  if (!at || *at == edit_->cursor) return;
  uses_mouse_ = true;
  quorvex::DragTo(*edit_, *at);
  uses_mouse_ = false;
}

void CEngView::mouseReleaseEvent(QMouseEvent* event) {
  if (!edit_ || event->button() != Qt::LeftButton) return;
  drag_scroll_.stop();
  if (std::exchange(held_line_, std::nullopt)) {
    EndBoxDrag(*edit_);
    viewport()->update();
    return;
  }
  EndDrag(*edit_);
}

void CEngView::mouseDoubleClickEvent(QMouseEvent* event) {
  if (!edit_ || event->button() != Qt::LeftButton) return;
  Click(event->position(), false);
  if (edit_->cursor.IsBeforeParagraphStart() && NeedsSpeaker(*edit_) && GetMainFrame()) {
    return GetMainFrame()->router().Post(cmd::kSpeakerStyle);
  }
  if (FindBlankAt(edit_->cursor)) return OfferBlank(*edit_);
  uses_mouse_ = true;
  MarkWord(*edit_);
  uses_mouse_ = false;
}

/// Scrolls one line for each notch, however fast the wheel turns. Touch pads send a notch in many
/// small parts.
void CEngView::wheelEvent(QWheelEvent* event) {
  constexpr int kNotch = 120;
  if (!edit_) return;
  if (event->angleDelta().x() != 0) {
    QScrollBar& bar = *horizontalScrollBar();
    bar.setValue(bar.value() - event->angleDelta().x());
  }
  const int turn = event->angleDelta().y();
  wheel_ = (wheel_ < 0) == (turn < 0) ? wheel_ + turn : turn;
  if (std::abs(wheel_) >= kNotch) {
    ScrollByUser(wheel_ > 0 ? -1 : 1);
    wheel_ = 0;
  }
  event->accept();
}

void CEngView::contextMenuEvent(QContextMenuEvent* event) {
  if (!edit_) return;
  if (event->reason() != QContextMenuEvent::Mouse) {
    const QRect caret = GetCaretArea().value_or(QRect());
    emit MenuWanted(viewport()->mapToGlobal(caret.bottomLeft()), -1);
    return;
  }
  TakeBackLastScroll();
  const QPoint place = screen_->ToTwips(event->pos());
  if (const auto line = FindBoxLine(screen_->pages(), place.x(), place.y())) {
    emit MenuWanted(event->globalPos(), line->line);
    return;
  }
  if (!edit_->block.Exists()) Click(event->pos(), false);
  emit MenuWanted(event->globalPos(), -1);
}

}  // namespace quorvex
