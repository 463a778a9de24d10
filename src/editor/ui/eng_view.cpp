#include "editor/ui/eng_view.h"

#include <QApplication>
#include <QDesktopServices>
#include <QPainter>
#include <QScrollBar>
#include <QUrl>
#include <QWheelEvent>
#include <algorithm>
#include <utility>

#include "app/kit/qt_text.h"
#include "app/kit/style.h"
#include "core/time_text.h"
#include "document/text_codes.h"
#include "document/word_moves.h"
#include "editor/marking.h"
#include "editor/typed_text.h"
#include "editor/ui/page_colors.h"
#include "layout/lay_out_page.h"
#include "layout/page_places.h"
#include "layout/screen_zoom.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

TextPosition PlaceOf(const CDocHandle& at) { return {at.GetParagraphId(), at.GetCharIndex()}; }

/// Only the lines that touch the strip, so that a letter costs a line and not a page.
std::vector<Page> TakeStrip(const std::vector<Page>& pages, int top, int bottom) {
  std::vector<Page> strip;
  for (const Page& page : pages) {
    if (page.top + page.height < top || page.top > bottom) continue;
    Page part;
    part.top = page.top;
    part.width = page.width;
    part.height = page.height;
    part.rules = page.rules;
    part.pictures = page.pictures;
    part.page_number = page.page_number;
    for (const PageLine& line : page.lines) {
      const int margin = line.height;
      if (page.top + line.top - margin > bottom || page.top + line.bottom() + margin < top)
        continue;
      part.lines.push_back(line);
    }
    strip.push_back(std::move(part));
  }
  return strip;
}

}  // namespace

CEngView::CEngView(CEngDoc& document, QWidget* parent)
    : QAbstractScrollArea(parent),
      screen_(std::make_unique<TextScreen>(document)),
      pictures_([](const std::string& name) { return GetUserSet().ResolveFolder({}, name); }) {
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_InputMethodEnabled);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  viewport()->setCursor(Qt::IBeamCursor);
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
  screen_->SetScheme(document.user().settings.display.scheme);
  edit_ = std::make_unique<EditSession>(document, static_cast<EditHost&>(*this));
  screen_->SetSize(viewport()->size());
  screen_->ScrollTo(edit_->cursor);
  document.AddObserver(*this);
  AskForRefresh();
}

CEngView::~CEngView() { ReleaseDocument(); }

void CEngView::ReleaseDocument() {
  if (!edit_) return;
  edit_->document().RemoveObserver(*this);
  edit_.reset();
  screen_.reset();
  slide_picture_ = {};
}

void CEngView::SetScheme(const ColorScheme& scheme) {
  screen_->SetScheme(scheme);
  screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
  Refresh();
}

// What the document and the session tell ----------------------------------------------------------

void CEngView::OnDocumentChanged(UpdateHint hint, const CDocHandle*) {
  if (hint == UpdateHint::kFonts) screen_->ForgetLooks();
  if (hint == UpdateHint::kFollow && MayFollow()) follows_ = true;
  live_text_came_ |= hint == UpdateHint::kFollow;
  AskForRefresh();
}

void CEngView::OnCursorMoved(ScrollWish scroll) {
  if (!edit_) return;  // the session is only being made
  follows_ = scroll == ScrollWish::kFollowEnd;
  looks_away_ = false;
  screen_->ShowCommands(screen_->IsHidden(edit_->cursor));
  Scroll([&] { ShowCursor(scroll); });
  ShowCaret();
  Refresh();
}

void CEngView::ShowCursor(ScrollWish scroll) {
  switch (scroll) {
    case ScrollWish::kNearTop:
      screen_->ScrollTo(edit_->cursor);
      screen_->ScrollLines(-1);
      break;
    case ScrollWish::kToTop:
      screen_->ScrollTo(edit_->cursor);
      break;
    case ScrollWish::kKeepInSight:
      // What lies under the mouse stays there.
      if (uses_mouse_ && IsCaretVisible()) break;
      [[fallthrough]];
    case ScrollWish::kFollowEnd:
      screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
      break;
  }
}

std::optional<CDocHandle> CEngView::GetFirstLine() { return screen_->top(); }

std::optional<CDocHandle> CEngView::GetLastLine() {
  const std::optional<TextPosition> line = screen_->GetLastLine();
  CDocHandle at(edit_->document());
  if (!line || !MoveTo(at, *line)) return std::nullopt;
  return at;
}

void CEngView::Beep() { QApplication::beep(); }

void CEngView::OpenFile(const std::filesystem::path& file) {
  QDesktopServices::openUrl(QUrl::fromLocalFile(PathToQt(file)));
}

// Live text ---------------------------------------------------------------------------------------

bool CEngView::MayFollow() const {
  if (!edit_->document().IsRealtimeAttached()) return false;
  return edit_->user().settings.translation.follow_realtime || (was_at_end_ && !looks_away_);
}

void CEngView::FollowEnd() {
  follows_ = true;
  looks_away_ = false;
  AskForRefresh();
}

/// An untranslate, a conflict or a blank that has just been written; the cursor goes there.
bool CEngView::StopOnError() {
  if (!edit_->user().settings.translation.stop_on_error || !hasFocus()) return false;
  if (!edit_->cursor.IsAtDocumentEnd()) return false;
  CDocHandle word(edit_->cursor);
  MoveWord(word, false);
  const int type = word.GetTextType();
  if (type != kUntranslated && type != kConflict && type != kFieldText) return false;
  edit_->PlaceCursor(word);
  return true;
}

void CEngView::StayAtEnd() {
  const bool live_text_came = std::exchange(live_text_came_, false);
  if (live_text_came && StopOnError()) {
    follows_ = false;
    return;
  }
  if (edit_->block.Exists()) return;
  if (live_text_came && edit_->user().settings.translation.on_top && !isActiveWindow()) {
    window()->raise();
    window()->activateWindow();
  }
  if (!edit_->cursor.IsAtDocumentEnd()) edit_->cursor.MoveToDocumentEnd();
  screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
}

/// Text stands at the lower edge of what belongs to its line; the marked stretch lies evenly around
/// it.
QRegion CEngView::FindMarkedArea() {
  QRegion marked;
  const TextBlock& block = edit_->block;
  if (block.IsEmpty()) return marked;
  const int single = edit_->cursor.GetLineHeight();
  for (PageRect area : BlockAreas(screen_->pages(), block.start(), block.end())) {
    area.top += std::max(area.height - single, 0) / 2;
    marked += screen_->ToPixels(area);
  }
  return marked;
}

void CEngView::ShowPendingText() {
  CTranThread* const session = GetTranslationSession(edit_->document());
  const CDocHandle* const writing = session ? session->GetWritingPosition() : nullptr;
  std::optional<TextPosition> live_from;
  if (writing) live_from = PlaceOf(*writing);
  screen_->SetPendingText(session ? StdStringToWString(session->GetPendingText()) : u"", live_from);
}

// Showing -----------------------------------------------------------------------------------------

void CEngView::AskForRefresh() {
  if (std::exchange(refresh_asked_, true)) return;
  QMetaObject::invokeMethod(
      this, [this] { Refresh(); }, Qt::QueuedConnection);
}

/// Paints what has changed, and nothing else.
void CEngView::Refresh() {
  refresh_asked_ = false;
  if (!edit_) return;
  ShowPendingText();
  if (follows_) StayAtEnd();
  QRegion outdated = screen_->TakeOutdated();

  const QRect caret = GetCaretArea().value_or(QRect());
  if (caret != caret_) outdated += QRegion(caret_) + caret;
  caret_ = caret;
  QRegion marked = FindMarkedArea();
  outdated += marked ^ marked_;
  marked_ = std::move(marked);

  if (!outdated.isEmpty()) viewport()->update(outdated);
  UpdateScrollBars();
  was_at_end_ = edit_->cursor.IsAtDocumentEnd();
  emit PlaceChanged();
}

void CEngView::UpdateScrollBars() {
  sets_scroll_bars_ = true;
  CDocHandle end(edit_->document());
  end.MoveToDocumentEnd();
  QScrollBar& lines = *verticalScrollBar();
  lines.setRange(0, end.GetAbsLine());
  lines.setPageStep(screen_->CountLines());
  lines.setValue(screen_->top().GetAbsLine());

  const int hidden = std::max(screen_->GetPageWidth() - viewport()->width(), 0);
  horizontalScrollBar()->setRange(0, hidden);
  horizontalScrollBar()->setPageStep(viewport()->width());
  horizontalScrollBar()->setSingleStep(20);
  sets_scroll_bars_ = false;
}

void CEngView::scrollContentsBy(int dx, int dy) {
  if (sets_scroll_bars_ || !edit_) return;
  if (dx != 0) screen_->SetLeft(horizontalScrollBar()->value());
  if (dy != 0) {
    Scroll([this] { screen_->ScrollToLine(verticalScrollBar()->value()); });
    follows_ = false;
    looks_away_ = !IsCaretVisible();
  }
  Refresh();
}

void CEngView::ScrollByUser(int lines) {
  Scroll([&] { screen_->ScrollLines(lines); });
  follows_ = false;
  looks_away_ = !IsCaretVisible();
  Refresh();
}

void CEngView::resizeEvent(QResizeEvent*) {
  if (!edit_) return;
  const bool was_visible = IsCaretVisible();
  screen_->SetSize(viewport()->size());
  if (follows_) {
    screen_->ScrollToBottom(edit_->cursor, GetRoomBelow());
  } else if (was_visible) {
    screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
  }
  AskForRefresh();
}

/// Lets the text slide to its new place, if the user wants that and some of it stays in sight.
void CEngView::Scroll(const std::function<void()>& scroll) {
  if (!screen_->scheme().smooth_scroll || !isVisible()) {
    scroll();
    return;
  }
  const CDocHandle old_top = screen_->top();
  const std::vector<Page> before = screen_->pages();
  const QPixmap picture = viewport()->grab();
  scroll();
  const CDocHandle& top = screen_->top();
  const TextPosition common = PlaceOf(old_top.IsBefore(top) ? top : old_top);
  const std::optional<Caret> from = CaretAt(before, common, {});
  const std::optional<Caret> to = CaretAt(screen_->pages(), common, {});
  if (top == old_top || !from || !to) return;
  slide_picture_ = picture;
  slide_distance_ = static_cast<int>((from->area.bottom() - to->area.bottom()) * screen_->scale());
  slide_frame_ = 0;
  slide_.start(kScrollFrameMs, Qt::PreciseTimer, this);
}

void CEngView::timerEvent(QTimerEvent* event) {
  if (!edit_) return;
  if (event->timerId() == blink_.timerId()) {
    caret_on_ = !caret_on_;
    viewport()->update(caret_);
  } else if (event->timerId() == slide_.timerId()) {
    if (++slide_frame_ >= kScrollFrames) {
      slide_.stop();
      slide_picture_ = {};
    }
    viewport()->update();
  } else if (event->timerId() == drag_scroll_.timerId()) {
    const QPoint mouse = viewport()->mapFromGlobal(QCursor::pos());
    if (mouse.y() < 0) screen_->ScrollLines(-1);
    if (mouse.y() >= viewport()->height()) screen_->ScrollLines(1);
    DragTo(mouse);
  }
}

// Painting ----------------------------------------------------------------------------------------

void CEngView::paintEvent(QPaintEvent* event) {
  if (!edit_) return;
  QPainter painter(viewport());
  if (slide_.isActive()) {
    const int offset = GetScrollOffset(slide_frame_, slide_distance_);
    painter.drawPixmap(0, offset - slide_distance_, slide_picture_);
    painter.translate(0, offset);
    PaintPages(painter, viewport()->rect());
    return;
  }
  PaintPages(painter, event->rect());
}

void CEngView::PaintPages(QPainter& painter, const QRect& area) {
  const ColorScheme colors = GetPageColors(screen_->scheme(), palette());
  const std::vector<Page>& pages = screen_->pages();
  const QColor paper = ToQColor(colors.back_color[kColorPage]);
  const QColor desk = IsDark(paper) ? paper.darker(150) : paper.darker(112);
  const QRect page(static_cast<int>(screen_->GetOrigin().x()), 0, screen_->GetPageWidth(),
                   viewport()->height());
  painter.fillRect(area, desk);
  painter.fillRect(area & page, paper);
  for (const PageRect& gap : screen_->gaps()) painter.fillRect(screen_->ToPixels(gap), desk);

  const int top = screen_->ToTwips(area.topLeft()).y();
  const int bottom = screen_->ToTwips(area.bottomLeft()).y();
  const std::vector<Page> strip = TakeStrip(pages, top, bottom);
  ScreenMarks marks;
  if (edit_->settings().show_spell_errors) marks.misspelled = speller_.Find(strip);
  if (held_line_) marks.selected_box_line = held_line_->line;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(screen_->GetOrigin());
  painter.scale(screen_->scale(), screen_->scale());
  PagePainter(screen_->fonts(), &pictures_).PaintScreen(painter, strip, colors, marks);
  painter.restore();
  PaintMarks(painter, colors);
}

void CEngView::PaintMarks(QPainter& painter, const ColorScheme& colors) {
  // The block is tinted, so that the colours of its text still tell what it is.
  const bool dark = IsDark(ToQColor(colors.back_color[kColorPage]));
  QColor tint = palette().color(QPalette::Highlight);
  tint.setHslF(std::max(tint.hslHueF(), 0.F), tint.hslSaturationF(), dark ? 0.30F : 0.82F);
  painter.save();
  painter.setCompositionMode(dark ? QPainter::CompositionMode_Screen
                                  : QPainter::CompositionMode_Multiply);
  for (const QRect& area : marked_) painter.fillRect(area, tint);
  painter.restore();

  if (!caret_on_ || !hasFocus() || caret_.isEmpty()) return;
  const bool hides = edit_->user().settings.translation.follow_hide && follows_ &&
                     edit_->document().IsRealtimeAttached();
  if (hides) return;
  constexpr int kThin = 4;
  if (caret_.width() <= kThin) {
    painter.fillRect(caret_, ToQColor(colors.color[kColorText]));
    return;
  }
  painter.save();  // the letter under a wide caret stays readable
  painter.setCompositionMode(QPainter::CompositionMode_Difference);
  painter.fillRect(caret_, Qt::white);
  painter.restore();
}

// Caret -------------------------------------------------------------------------------------------

int CEngView::GetRoomBelow() const {
  constexpr int kMany = 15;
  const int lines = screen_->scheme().lines_below;
  return lines >= kMany && edit_->cursor.IsLastParagraph() ? 3 : lines;
}

std::optional<QRect> CEngView::GetCaretArea() {
  const CaretSize size =
      GetCaretSize(screen_->scheme(), edit_->user().settings.keyboard.letterkeys);
  const std::optional<Caret> caret = CaretAt(screen_->pages(), PlaceOf(edit_->cursor), size);
  if (!caret) return std::nullopt;
  constexpr int kLeastWidth = 2;
  QRect area = screen_->ToPixels(caret->area);
  area.setWidth(std::max(area.width(), kLeastWidth));
  return area;
}

bool CEngView::IsCaretVisible() const {
  const auto caret = const_cast<CEngView*>(this)->GetCaretArea();
  return caret && viewport()->rect().intersects(*caret);
}

/// It stands still while the cursor moves, and begins to blink when it rests.
void CEngView::ShowCaret() {
  caret_on_ = true;
  const int flash = QApplication::cursorFlashTime();
  if (hasFocus() && flash > 0) blink_.start(flash / 2, this);
}

void CEngView::focusInEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusInEvent(event);
  ShowCaret();
  viewport()->update(caret_);
  emit GotKeyboard();
}

void CEngView::focusOutEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusOutEvent(event);
  blink_.stop();
  viewport()->update(caret_);
}

// Keyboard ----------------------------------------------------------------------------------------

bool CEngView::event(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) viewport()->update();
  return QAbstractScrollArea::event(event);
}

/// What is left of the keys when the user's key tables have taken theirs.
void CEngView::keyPressEvent(QKeyEvent* event) {
  const QString text = event->text();
  const bool is_command = event->modifiers() & (Qt::ControlModifier | Qt::AltModifier);
  const bool is_character = !text.isEmpty() && text[0].isPrint();
  if (!edit_ || !is_character || (is_command && !(event->modifiers() & Qt::GroupSwitchModifier))) {
    event->ignore();
    return;
  }
  follows_ = false;
  for (const QChar character : text) TypeChar(*edit_, character.unicode());
}

/// Dead keys and input methods bring finished text here.
void CEngView::inputMethodEvent(QInputMethodEvent* event) {
  if (edit_) {
    for (const QChar character : event->commitString()) TypeChar(*edit_, character.unicode());
  }
  event->accept();
}

QVariant CEngView::inputMethodQuery(Qt::InputMethodQuery query) const {
  if (query == Qt::ImEnabled) return true;
  if (query == Qt::ImCursorRectangle) return caret_;
  return QAbstractScrollArea::inputMethodQuery(query);
}

// Mouse -------------------------------------------------------------------------------------------

std::optional<CDocHandle> CEngView::FindPosition(QPointF pixel) {
  const std::optional<TextPosition> place = screen_->FindPlace(pixel);
  CDocHandle at(edit_->document());
  if (!place || !MoveTo(at, *place)) return std::nullopt;
  return at;
}

void CEngView::mousePressEvent(QMouseEvent* event) {
  if (!edit_ || event->button() != Qt::LeftButton) return;
  follows_ = false;
  const QPoint place = screen_->ToTwips(event->position());
  held_line_ = FindBoxLine(screen_->pages(), place.x(), place.y());
  if (held_line_) {
    held_place_ = place;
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
    viewport()->update();
    return;
  }
  EndDrag(*edit_);
}

void CEngView::mouseDoubleClickEvent(QMouseEvent* event) {
  if (!edit_ || event->button() != Qt::LeftButton) return;
  Click(event->position(), false);
  uses_mouse_ = true;
  MarkWord(*edit_);
  uses_mouse_ = false;
}

/// A line for each notch, however fast the wheel turns. Touch pads send many small parts of one.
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
  const QPoint place = screen_->ToTwips(event->pos());
  if (const auto line = FindBoxLine(screen_->pages(), place.x(), place.y())) {
    emit MenuWanted(event->globalPos(), line->line);
    return;
  }
  if (!edit_->block.Exists()) Click(event->pos(), false);
  emit MenuWanted(event->globalPos(), -1);
}

// Status bar --------------------------------------------------------------------------------------

QString CEngView::DescribePlace() {
  enum Texts {
    kPage = 6034,
    kOf = 6035,
    kLine = 6036,
    kTime = 6037,
    kVolume = 6049,
    kColumn = 6061
  };
  const CDocHandle& cursor = edit_->cursor;
  const PagePosition position = cursor.GetPagePosition();
  CDocHandle end(edit_->document());
  end.MoveToDocumentEnd();
  const auto caret = CaretAt(screen_->pages(), PlaceOf(cursor), {});
  const QString numbers = "%1%2%3%4(%5)%6%7%8%9";
  return numbers.arg(ResourceText(kVolume))
             .arg(position.volume)
             .arg(ResourceText(kPage))
             .arg(position.page)
             .arg(position.abs_page)
             .arg(ResourceText(kOf))
             .arg(end.GetAbsPage())
             .arg(ResourceText(kLine))
             .arg(position.line / 2 + 1) +
         ResourceText(kColumn) + QString::number(caret ? caret->column : 0) + ResourceText(kTime) +
         ToQt(FormatClockTime(cursor.GetTime().time, 4));
}

}  // namespace quorvex
